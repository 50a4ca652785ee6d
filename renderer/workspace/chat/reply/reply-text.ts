import type { AssistantMessage } from '../../../../shared/records/chat-message.ts';
import { splitTechDetails } from '../../../ui/errors/tech-details.ts';

export const envLink = 'tova://env';

const nextPrefix = /^\s*(?:\*\*\s*)?NEXT\s*[:：]\s*(?:\*\*\s*)?/i;
const longestChip = 16;

/** Takes the suggested next steps out of a reply. A repair offers them anew, so only the last line of them counts. */
export function parseNextChips(text: string, max = 4): { body: string; next: string[] } {
  const lines = text.split('\n');
  const line = lines.findLast((one) => nextPrefix.test(one));
  if (line === undefined) return { body: text, next: [] };
  const next = line
    .replace(nextPrefix, '')
    .split(/[|｜]/)
    .map((piece) => piece.replace(/[*「」"'`]/g, '').trim())
    .filter((piece) => piece && piece.length <= longestChip);
  const rest = lines.filter((one) => !nextPrefix.test(one)).join('\n');
  return { body: rest.replace(/\n{3,}/g, '\n\n').trim(), next: next.slice(0, max) };
}

/** Names of buttons that the model still uses, and what those buttons are called. */
const rewordings: readonly (readonly [RegExp, string])[] = [
  [/「(?:打包|构建) ?App…?」/g, '「发布 App」'],
  [/「发布 ?App…」/g, '「发布 App」'],
  [/「做成 ?App…」/g, '「做成 App」'],
  [/「打包 ?App 上架」/g, '「发布 App」→「上架应用商店」'],
  [/「提交(?:应用)?商店」/g, '「上架应用商店」'],
  [/「上架 Google Play」/g, '「上架应用商店」'],
  [/「(?:装到手机试|手机试用)」/g, '「手机打开」→「生成测试包装到手机」'],
  [/「下载 aab」/gi, '「商店包文件」'],
  [/[「“"]Publish app…[」”"]/g, '"Publish app"'],
  [/[「“"]Build app[」”"]/gi, '"Publish app"'],
];

const fixReplyWording = (text: string): string =>
  rewordings.reduce((now, [pattern, words]) => now.replace(pattern, words), text);

const arrow = ' *(?:→|->|>) *';
const envPhrase = `「?(?:产品)?(?:管理|构建)${arrow}环境变量」?|Manage${arrow}Environment variables|Kelola${arrow}Variabel lingkungan`;
/** Code is found too, so that what stands in it is passed over; a block may still be open. */
const codeOrEnvPhrase = new RegExp(`(\`{3,}|~{3,})[^]*?(?:\\1|$)|\`[^\`]*\`|(${envPhrase})`, 'g');

/** Makes the way to the environment variables a link wherever a reply describes it. */
const linkEnvPhrases = (text: string): string =>
  text.replace(codeOrEnvPhrase, (found, _fence, phrase?: string) =>
    phrase ? `[${phrase}](${envLink})` : found,
  );

const worded = (text: string) => fixReplyWording(parseNextChips(text).body);

/** The Markdown of a stored reply, and that of its technical part. */
export function storedReplyText(text: string): { body: string; tech: string | null } {
  const { body, tech } = splitTechDetails(worded(text));
  return { body: linkEnvPhrases(body), tech: tech && linkEnvPhrases(tech) };
}

/** The beginning of such a line, as it streams in. */
const unfinishedNext = /(?:^|\n)\s*(?:\*\*\s*)?N(?:E(?:XT?)?)?\s*$/;

/** The Markdown of a reply that is still being written; its technical part waits for the end. */
export const liveReplyText = (text: string): string =>
  linkEnvPhrases(splitTechDetails(parseNextChips(text.replace(unfinishedNext, '')).body).body);

/** Those of Markdown: inside a word, as in the name of a file, they belong to it. */
const marks = /^ *#+ |[*`]+|(?<![\p{L}\p{N}])_+|_+(?![\p{L}\p{N}])/gmu;

/** The words alone, to be read out. */
export const spokenReplyText = (text: string): string =>
  splitTechDetails(worded(text))
    .body.replace(/\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(marks, '');

/** What is copied and saved; nothing of a turn that was stopped before it said anything. */
export function keptReplyText({ text, turnOutcome }: Pick<AssistantMessage, 'text' | 'turnOutcome'>): string {
  return turnOutcome === 'aborted' && text.trim().length < 12 ? '' : worded(text).trim();
}
