import type { SecretKind } from '../../../common/formats/code-secrets.ts';
import type { ImportResult } from '../../../shared/records/project.ts';
import { inMegabytes } from './scan.ts';
import type { SecretFinding } from './secrets.ts';

export interface ImportFacts extends ImportResult {
  pages: string[];
  /** `undefined`: the code has no package.json. */
  dependencies: string[] | undefined;
  findings: SecretFinding[];
}

/** What the agent reads before it moves the code over. */
export function importReport({ pages, dependencies, findings, ...result }: ImportFacts): string {
  const sections = [
    [
      '# 导入的工程(由澄舟生成,给模型迁移时参考)',
      '',
      `- 来源:${result.from}`,
      `- 框架识别:**${result.framework}**`,
      `- 文件:${result.files} 个,共 ${inMegabytes(result.bytes)} MB(已去掉 node_modules、构建产物和 .env 文件)`,
      `- 主要依赖:${dependencies ? dependencies.slice(0, 60).join(', ') : '无 package.json'}`,
    ],
    [
      '## 页面清单(自动识别,可能不全)',
      ...(pages.length ? items(pages) : ['- 没有识别出页面文件,从 `index.html` 或入口文件看起']),
    ],
    ['## 密钥与配置(已由澄舟接管)', ...secretLines(result.envKeys, findings)],
    [
      '## 迁移约定',
      '- 这个文件夹只作参考,不会发布,也不进 git;新代码写在项目根目录(`src/`)。',
      '- 对照页面清单一页一页迁移,先做布局和首页;每迁完一页就用 `inspect_preview` 工具检查。',
      '- 其他框架(Vue、Svelte、Angular)的组件改写成 React 组件;样式改成 Tailwind,或者保留为引入的 CSS 文件。',
      '- 旧代码调用的后端地址继续用,通过环境变量读取;用户没有要求就不要新建后端。',
    ],
  ];
  if (result.skipped.length) sections.push(['## 导入时跳过', ...items(result.skipped)]);
  return `${sections.map((lines) => lines.join('\n')).join('\n\n')}\n`;
}

const kinds: Record<SecretKind, string> = {
  'OpenAI/DeepSeek key': 'OpenAI/DeepSeek 风格 key',
  'AWS Access Key': 'AWS Access Key',
  'GitHub token': 'GitHub 令牌',
  'Google API key': 'Google API key',
  'Stripe key': 'Stripe key',
  'Private key': '私钥',
  'DB URL with password': '数据库连接串(带密码)',
  'Hard-coded password': '写死的密码',
};

const items = (texts: readonly string[]) => texts.map((text) => `- ${text}`);

function secretLines(envKeys: string[], findings: SecretFinding[]): string[] {
  if (envKeys.length === 0) return ['- 没有发现'];
  const places = findings.map(
    ({ file, line, kind, sample, name }) => `- ${file}:${line} ${kinds[kind]}(${sample})→ ${name}`,
  );
  return [
    '下面这些变量已经写进项目的 `.env.local`(App 模式是 `server/.env.local`),发布时会自动同步到云端的环境变量。代码里一律用 `process.env.变量名` 读取,绝不要把值抄进代码;前端需要用到时,变量名加前缀 `NEXT_PUBLIC_`(Next.js)或 `EXPO_PUBLIC_`(Expo),并告诉用户。',
    ...items(envKeys),
    ...(places.length ? ['', '代码里出现的位置(迁移时替换成 process.env 读取):', ...places] : []),
  ];
}

const inPageFolder = /^(src\/)?(app|pages|views|screens|routes)\/.*\.(tsx|jsx|ts|js|vue|svelte)$/;
const noPage = /\/(components?|_app|_document|layout|api)(\W|$)/;

/** The likely pages among these paths. */
export const pageFiles = (paths: readonly string[]): string[] =>
  paths
    .filter(
      (path) =>
        (inPageFolder.test(path) && !noPage.test(path)) ||
        (/\.html?$/i.test(path) && !/(^|\/)node_modules\//.test(path)),
    )
    .slice(0, 80);
