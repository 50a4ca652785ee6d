import { Marked, type Token, type TokenizerExtension, type Tokens } from 'marked';

/** Markdown's rules want a space where bold text begins or ends with punctuation; Chinese writes none. */
const chineseStrong: TokenizerExtension = {
  name: 'strong',
  level: 'inline',
  tokenizer(source) {
    const [raw, text] = /^\*\*(?!\s)([^*`\n]+)(?<![\s\\])\*\*/.exec(source) ?? [];
    if (!raw || !text || !/[\p{Script=Han}\u3000-\u303f\uff00-\uffef]/u.test(text)) return undefined;
    return { type: 'strong', raw, text, tokens: this.lexer.inlineTokens(text) };
  },
};

const parser = new Marked({ extensions: [chineseStrong] });

export const readMarkdown = (markdown: string): Token[] => parser.lexer(markdown);

interface Kinds {
  heading: Tokens.Heading;
  list: Tokens.List;
  table: Tokens.Table;
  image: Tokens.Image;
  link: Tokens.Link;
}

/** The parser's own type leaves every kind open to extensions, so comparing `type` alone tells nothing. */
export const isToken = <Kind extends keyof Kinds>(token: Token, kind: Kind): token is Kinds[Kind] =>
  token.type === kind;

export const childrenOf = (token: Token): Token[] => ('tokens' in token && token.tokens) || [];
