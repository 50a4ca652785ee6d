import type { TokenizerExtension } from 'marked';

/** Markdown's rules want a space where bold text begins or ends with punctuation; Chinese writes none. */
export const chineseStrong: TokenizerExtension = {
  name: 'strong',
  level: 'inline',
  tokenizer(source) {
    const [raw, text] = /^\*\*(?!\s)([^*`\n]+)(?<![\s\\])\*\*/.exec(source) ?? [];
    if (!raw || !text || !/[\p{Script=Han}\u3000-\u303f\uff00-\uffef]/u.test(text)) return undefined;
    return { type: 'strong', raw, text, tokens: this.lexer.inlineTokens(text) };
  },
};
