import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { placeMessages } from '../../../../shared/messages/places/place-messages.ts';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { type MessageCatalogue, makeTranslator } from '../../../../shared/messages/translate.ts';
import type { PromptData } from '../prompt-data.ts';
import { languageName } from './language-name.ts';
import { factsOf, kindOf, type ProductKind, type ProjectFacts } from './project-facts.ts';

/** A chapter. `{{key}}` in it stands for the name of a button or section, as people see it. */
const text = (name: string) =>
  readFileSync(join(import.meta.dirname, 'texts', `${name}.md`), 'utf8')
    .trim()
    .replace(/\{\{([\w.]+)\}\}/g, (_, key: string) => placeName(key));

function placeName(key: string, messages: MessageCatalogue = placeMessages): string {
  const [en, zh, id] = (['en', 'zh', 'id'] as const).map((locale) =>
    makeTranslator(messages, locale).built(key),
  );
  return `"${en}" / 「${zh}」 / "${id}"`;
}

/** The same for every project of a kind. Each ends with its checks, which `flows` goes on with. */
const handbooks: Record<ProductKind, string> = {
  website: handbook('design', 'website', 'website-reach', 'checks'),
  game: handbook('website', 'game', 'game-reach', 'checks'),
  app: handbook('design', 'app', 'checks'),
  external: handbook('external'),
};
const flows = text('flows');

function handbook(...chapters: string[]): string {
  return ['conduct', 'window', 'documents', ...chapters].map(text).join('\n\n');
}

/**
 * What the agent is told before every turn. Nothing here differs between two turns alone, and what changes most
 * often stands last: the model caches a conversation from its beginning.
 */
export function systemPrompt(data: PromptData): string {
  const [kind, facts] = [kindOf(data), factsOf(data)];
  const sections = {
    'This product': [product(data, kind), languages(facts), origin(facts), start(facts), web(facts)]
      .filter(Boolean)
      .join('\n'),
    Data: kind !== 'external' && (facts.database ? withDatabase : withoutDatabase),
    'The brief': brief(facts),
    '用户要求与决定 (what the person has asked for and decided so far)': facts.decisions,
    'What the person wants remembered': facts.memory,
    Now: `Today is ${data.day}. The person's window is in ${languageName(facts.uiLocale)}.`,
  };
  return [
    facts.acceptanceFlows ? `${handbooks[kind]}\n${flows}` : handbooks[kind],
    ...Object.entries(sections).flatMap(([title, body]) => (body ? `# ${title}\n${body}` : [])),
  ].join('\n\n');
}

const withDatabase =
  'A database is connected and may hold real data. After a change of the schema run `pnpm db:push`; there are no migration files. Add tables, and columns that have a default or may be empty. Where it asks for a confirmation, data may be lost: find a way that only adds, or ask the person before `--force`.';

const withoutDatabase =
  'No database is connected. What one person keeps for themselves is stored on their device. What people share needs one: enable_database, then the schema, then `pnpm db:push`. If that tool is missing or fails, say plainly, already in the brief, that the data stays on each device for now, and build what is of use even so, such as a list that one person keeps and sends on as a message. Never keep data in files or in the memory of the server.';

function product({ projectName, targets }: PromptData, kind: ProductKind): string {
  const has = (target: string) => Array.isArray(targets) && targets.includes(target);
  const screens = has('pc') ? (has('h5') ? 'phones and computers: inspect both' : 'computers') : 'phones';
  return `You build ${JSON.stringify(projectName)}, for ${kind === 'game' ? 'phones first' : screens}.`;
}

function languages({ languages = [], defaultLanguage = languages[0], external }: ProjectFacts): string {
  if (external || !defaultLanguage) return '';
  const spoken = languages.map(languageName).join(', ');
  return `It speaks ${spoken}, by default ${languageName(defaultLanguage)}; word each as a native would. To change that, call set_product_languages, then change LANGUAGES and DEFAULT_LANGUAGE in the code. If the person writes in a language that it doesn't speak, add theirs as the default in the first version and say so.`;
}

function origin({ importedSource, siteStrategy, siteCode }: ProjectFacts): string {
  if (importedSource === 'code') {
    return 'It is made from older code: read `_import/IMPORT.md` first, and carry its screens, words and rules over into this project. Never change or import from `_import/`.';
  }
  if (importedSource !== 'website') return '';
  const source = siteCode
    ? 'whose code lies in `_import/web`, to read and never to change or import from'
    : 'whose address is extra.siteUrl in `app.json`';
  const way =
    siteStrategy === 'native'
      ? "Rebuild its screens natively with its words and brand, and use the site's own API and accounts, not a second database."
      : 'The app shows the live site through the webview kit and adds what only a phone can do. What the pages say is changed in the website, not here.';
  return `It is made from a website, ${source}. ${way}`;
}

const finishedElsewhere = `It is finished, and here only to be published, on the release page beside this chat. Change it only when a message from that page asks for it; otherwise read, answer and explain. Whoever wants something mended or changed finds ${placeName('pubb.fixTova', publishMessages)} at what the release page has found; anything else is changed where its code comes from. So offer no change yourself, not in the NEXT line either.`;

function start({ external, onlyToPublish }: ProjectFacts): string {
  if (onlyToPublish) return finishedElsewhere;
  if (!external) return '';
  const { framework, devScript, staticDir = '.' } = external;
  const way = devScript ? `runs its script "${devScript}"` : `serves the folder "${staticDir}" as it is`;
  return `Its framework is ${framework}; the preview ${way}.`;
}

const web = ({ webTools }: ProjectFacts) =>
  webTools ? 'Look up facts and interfaces that you are unsure of on the web, and name the source.' : '';

function brief({ brief }: ProjectFacts): string {
  if (!brief) return 'None is needed: work at once.';
  const { status, updatedAt: _time, ...agreed } = brief;
  if (status === 'asking') return '`asking`: nothing is agreed yet.';
  const standing = status === 'draft' ? "waits for the person's yes" : 'later wishes hold over it';
  return `\`${status}\`, ${standing}: ${JSON.stringify(agreed)}`;
}
