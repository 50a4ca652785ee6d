import { Marked, type Token, type Tokens } from 'marked';
import { chineseStrong } from '../chinese-strong.ts';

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
