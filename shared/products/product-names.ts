export interface Replaced {
  text: string;
  /** How often a name was replaced. */
  n: number;
}

const companyWords =
  'Pte|Ltd|ltd|LTD|Inc|Incorporated|Corporation|LLC|Limited(?!-)|Corp|Co|GmbH|Technology|Technologies|Tbk';
const chineseCompany = String.raw`[\u4e00-\u9fff]{0,8}有限(?:责任)?公司|[\u4e00-\u9fff]{0,4}集团|科技公司`;
/** A company keeps its name when its product gets another. */
const companySuffixGuard = String.raw`(?![ \t]*,?[ \t]*(?:(?:${companyWords})\b|S\.A\.))(?![ \t]*(?:${chineseCompany}))`;

const literal = (text: string) => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');

/** Finds the name where it is the product's, not where it is part of an address, a file name or another word. */
function namePattern(name: string): string {
  // One or two characters stand in many words, so only quotes make them a name.
  if (/^[\u3400-\u9fff]{1,2}$/.test(name)) return `(?<=[「『《“"'])${name}(?=[」』》”"'])`;
  const before = /^\w/.test(name) ? String.raw`(?<![\w@/.-])(?<!\bPT\.? )` : '(?<![@/])';
  const after = /\w$/.test(name) ? String.raw`(?![\w@/-])(?!\.[A-Za-z0-9])` : '(?![@/])';
  return before + literal(name) + after + companySuffixGuard;
}

export function replaceProductName(text: string, oldName: string, newName: string): Replaced {
  const [from, to] = [oldName.trim(), newName.trim()];
  if (!from || !to || from === to || !text.includes(from)) return { text, n: 0 };
  // Where the new name stands already it is passed over, so that it doesn't grow with every run.
  const pattern = (to.includes(from) ? `${literal(to)}|` : '') + namePattern(from);
  let n = 0;
  const replaced = text.replace(new RegExp(pattern, 'g'), (found) => {
    if (found !== to) n++;
    return to;
  });
  return { text: replaced, n };
}

/** A text that would grow beyond `cap` stays as it is. */
export function replaceProductNames(
  text: string,
  names: readonly string[],
  newName: string,
  cap = Number.POSITIVE_INFINITY,
): Replaced & { tooLong: boolean } {
  const longestFirst = [...new Set(names.map((name) => name.trim()))].sort((a, b) => b.length - a.length);
  const result = longestFirst.reduce<Replaced>(
    (so, name) => {
      const step = replaceProductName(so.text, name, newName);
      return { text: step.text, n: so.n + step.n };
    },
    { text, n: 0 },
  );
  const tooLong = result.n > 0 && result.text.length > cap;
  return tooLong ? { text, n: 0, tooLong } : { ...result, tooLong };
}
