import { cutText } from '../../../shared/text/cut-text.ts';

const clauseEnd = /[\n\r。.!！?？;；:：,，、(（]/;
const ideograph = /[\u3400-\u9fff]/;

/** How people ask for something, in the order in which the words come. Longer words first, or half of one stays. */
const requestWords = [
  /^(?:请|麻烦|帮我|帮忙|给我|我想要|我想|我要|想要|想|希望)+/,
  /^(?:做|开发|写|搭|建|弄|搞|设计)(?:个|一个|一款|一套|一份)?/,
  /^(?:个|一个|一款|一套)/,
  /^(?:please\s+)?(?:help\s+me\s+)?(?:make|build|create|design)\s+(?:me\s+)?(?:(?:an?|the)\s+)?/i,
  /^(?:tolong\s+)?(?:buat|bikin)(?:kan)?\s+(?:sebuah\s+)?/i,
];

/** A key or a password would stand in the product's folder and address. No name is lost with such a word. */
const secret = new RegExp(
  [
    '(?:passwords?|kata sandi|密码|口令)(?:nya)?(?:\\s|[:：=]|is|是|为|adalah)*(?=[!-~]*\\d)[!-~]{6,}',
    '(?=[!-~]*\\d)(?:[!-~]{16,}|(?=[!-~]*[!#$*+=?@^~])[!-~]{8,})',
  ].join('|'),
  'gi',
);

/** A working name: the beginning of what is asked for, without the asking. */
export function nameFromIdea(idea: string, fallback: string): string {
  const [clause = ''] = idea.replace(secret, '').trim().split(clauseEnd);
  const wish = requestWords.reduce((rest, words) => rest.replace(words, '').trim(), clause.trim());
  const name = ideograph.test(wish)
    ? cutText(wish.replace(/^的/, ''), 12)
    : cutText(wish.split(/\s+/).slice(0, 4).join(' '), 30);
  return name.trim().length >= 2 ? name.trim() : fallback;
}
