import type { GuardViolation } from '../../../shared/records/publishing/publish-board.ts';

const listed = (violations: GuardViolation[]) =>
  violations.map(({ kind, name }) => `- ${kind}: ${name}`).join('\n');

/** What the agent reads before its next turn when the person has taken back its work. */
export const agentNotes = {
  restored: (violations: GuardViolation[]) =>
    [
      '用户在发布页撤销了你上一轮修打包失败时的这些改动(已按改之前的内容写回,并存成了一个版本):',
      listed(violations),
      '不要为了让包打过去再删依赖、删插件或改 eas.json;如果上一轮还删了用到它们的代码(比如「通过 Apple 登录」的按钮),请把那部分代码恢复。改这些文件前先重新读最新内容。',
    ].join('\n'),
  buildFixUndone: (files: number, violations: GuardViolation[]) =>
    [
      `用户在发布页把你上一轮修打包失败的修改整轮撤销了:那一轮改过的 ${files} 个文件已恢复成改之前的内容(存成了一个新版本,对话记录没动)。撤销的原因是那一轮动了这些不该为打包去动的东西:`,
      listed(violations),
      '打包失败还没修好。再修时不要删依赖、删插件或改 eas.json,先重新读文件的最新内容。',
    ].join('\n'),
  fixUndone: (title: string, files: number) =>
    `用户在发布页撤销了你上一轮「${title}」的修改:那一轮改过的 ${files} 个文件已恢复成改之前的内容(存成了一个新版本,对话记录没动)。这个问题还没解决;再改这些文件前先重新读最新内容。`,
  defaultsRestored:
    'eas.json 里平台管的打包配置(EAS_USE_CACHE 等)已被用户在发布页恢复成平台默认。这些项由平台管,不要再改。',
};
