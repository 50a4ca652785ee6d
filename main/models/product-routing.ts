import type { ProductScope } from '../../shared/records/chat-message.ts';

const trimmings =
  /(?:[\s!！。.~～?？,，…\u{1F600}-\u{1F64F}\u{1F44B}]+|\u2764\uFE0F?|[呀啊呢吧嘛哦喔啦哟鸭]|哈+|there|guys|kak|ya)$/iu;

const greetings = [
  '你好|您好|大家好|在吗|在不在|在么|谢谢|谢谢你|多谢|感谢|辛苦|辛苦了|好的|好|行|收到|了解|明白|嗯+',
  '哈喽|嗨|早|早安|早上好|中午好|下午好|晚上好|晚安',
  'hi|hello|hey|thanks?|thank you|thx|ok|okay',
  'halo|hai|hallo|terima ?kasih|makasih|selamat (?:pagi|siang|sore|malam)',
];
const greeting = new RegExp(`^(?:${greetings.join('|')})$`, 'i');

/** Nothing but a hello or a thank-you: no model needs to be asked which endpoint it is about. */
export function isGreeting(text: string): boolean {
  let rest = text.trim();
  if (rest.length > 24) return false;
  for (let round = 0; round < 4; round++) rest = rest.replace(trimmings, '').trim();
  return greeting.test(rest);
}

const scopes: ProductScope[] = ['web', 'app', 'both'];

/** The endpoints that a model has named for a message. */
export function parseRouteAnswer(text: string): ProductScope | undefined {
  const word = text.toLowerCase().match(/\b(?:web|app|both|none)\b/)?.[0];
  return scopes.find((scope) => scope === word);
}
