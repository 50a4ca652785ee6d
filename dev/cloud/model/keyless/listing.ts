/*
 * Drafts a store listing from facts given as JSON text, which is searched by pattern because it
 * may not parse as a whole. `textAt` pulls out single strings, `productIn` gathers name, purpose
 * and flow from them, and the tables of key words turn these into categories and health features.
 * `listing` puts it all together in one language and asks a question when no purpose was found.
 */
import type { PlayCategory, PlayHealthFeature } from '../../../../shared/records/publishing/store-choices.ts';
import type { Spoken } from '../../http/language.ts';

/** A store listing without a model: the product's name and the person's own words, and a category by key words. */

const categoryWords: [PlayCategory, RegExp][] = [
  ['HEALTH_AND_FITNESS', /health|fitness|workout|sleep|健康|健身|睡眠|kesehatan|olahraga|tidur/i],
  ['FOOD_AND_DRINK', /recipe|restaurant|coffee|菜谱|餐|咖啡|resep|restoran|kopi/i],
  ['FINANCE', /budget|expense|记账|理财|anggaran|keuangan/i],
  ['EDUCATION', /learn|course|vocabulary|学习|课程|单词|belajar|kursus/i],
  ['SHOPPING', /\bshop|商城|购物|belanja|\btoko/i],
  ['TRAVEL_AND_LOCAL', /travel|\btrips?\b|旅[行游]|wisata|perjalanan/i],
  ['PRODUCTIVITY', /to-?do\b|\btasks?\b|\bnotes\b|待办|任务|笔记|tugas|catatan/i],
];

/**
 * `\b` keeps a sign from matching inside a word: `\bstres` finds "stress" and "stres" but not
 * "distress".
 */
const healthWords: [PlayHealthFeature, RegExp][] = [
  ['activity', /fitness|workout|running|健身|运动|跑步|olahraga/i],
  ['nutrition', /calori|\bdiet|nutri|饮食|热量|kalori|gizi/i],
  ['sleep', /sleep|睡眠|tidur/i],
  ['stress', /\bstres|medita|冥想|压力/i],
  ['medication', /medication|\bpills?\b|[用吃服]药|\bobat/i],
];

const wording = {
  zh: {
    subtitle: '打开就能用',
    short: (name: string) => `${name}，打开就能用`,
    question: '这个 App 是给谁用的，能帮他们做什么？',
  },
  en: {
    subtitle: 'Ready when you open it',
    short: (name: string) => `${name}, ready when you open it`,
    question: 'Who is this app for, and what does it help them do?',
  },
  id: {
    subtitle: 'Siap dipakai',
    short: (name: string) => `${name}, siap dipakai`,
    question: 'Untuk siapa aplikasi ini, dan apa manfaatnya bagi mereka?',
  },
};

/** The first text under a name. The facts are JSON, but may be cut off anywhere. */
function textAt(json: string, name: string): string {
  // Only a string with its closing quote matches, so a value that was cut off counts as absent. No
  // space may follow the colon: the facts must be compact JSON.
  const quoted = new RegExp(`"${name}":("(?:[^"\\\\\\n]|\\\\["\\\\/bfnrt]|\\\\u[\\da-f]{4})*")`).exec(
    json,
  )?.[1];
  return quoted ? String(JSON.parse(quoted)).trim() : '';
}

function productIn(facts: string) {
  // The brief is JSON inside a string. Its inner quotes are escaped in the facts, so `job` and
  // `flow` can be found only after this first call has decoded it.
  const brief = textAt(facts, 'brief');
  const purpose = textAt(brief, 'job') || textAt(facts, 'appDescription') || textAt(facts, 'text');
  return { name: textAt(facts, 'project') || 'App', purpose, flow: textAt(brief, 'flow') };
}

function fitting<Id>(table: [Id, RegExp][], facts: string): Id[] {
  // An answer of the person decides alone; name, purpose and flow are searched only without one.
  const words = textAt(facts, 'userAnswer') || Object.values(productIn(facts)).join('\n');
  return table.filter(([, signs]) => signs.test(words)).map(([id]) => id);
}

/**
 * The order is that of the table, not of the text: "a budget for recipes" gives food, finance,
 * lifestyle. The fixed last entry keeps the list from being empty, so `listing` can take the
 * first.
 */
export const categoriesIn = (facts: string): PlayCategory[] => [
  ...fitting(categoryWords, facts),
  'LIFESTYLE',
];

export const healthFeaturesIn = (facts: string): PlayHealthFeature[] => fitting(healthWords, facts);

/** The longer words of a text; Chinese ones are short. */
const keywordsIn = (text: string, language: Spoken): string[] =>
  [...new Intl.Segmenter(language, { granularity: 'word' }).segment(text.toLowerCase())]
    .filter(({ isWordLike, segment }) => isWordLike && segment.length >= (language === 'zh' ? 2 : 4))
    .map(({ segment }) => segment);

export function listing(facts: string, language: Spoken) {
  const { name, purpose, flow } = productIn(facts);
  const { short, subtitle, question } = wording[language];
  // With no facts found, English gives the title "App", "App, ready when you open it" as both
  // descriptions, and the one question. A purpose of several lines lends its first to the short
  // description.
  return {
    title: name,
    shortDescription: purpose.split('\n')[0] || short(name),
    description: [short(name), purpose, flow].filter(Boolean).join('\n\n'),
    category: categoriesIn(facts)[0],
    healthFeatures: healthFeaturesIn(facts),
    iosSubtitle: subtitle,
    iosKeywords: keywordsIn(`${purpose}\n${flow}\n${short(name)}`, language),
    questions: purpose ? [] : [question],
  };
}
