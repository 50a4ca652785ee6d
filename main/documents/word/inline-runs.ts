import { ExternalHyperlink, ImageRun, type IRunOptions, type ParagraphChild, TextRun } from 'docx';
import type { Token, Tokens } from 'marked';
import { decodeXml, writableInXml } from '../../../common/formats/xml-text.ts';
import { childrenOf, isToken } from './read-markdown.ts';
import type { Writing } from './writing.ts';

type InlineStyle = Pick<IRunOptions, 'bold' | 'italics' | 'style'>;

export const codeFont = 'Consolas';
/** In pixels: the width of the text on an A4 page. */
const maxImageWidth = 600;

export const unescapeHtml = (text: string): string => decodeXml(text.replaceAll('&nbsp;', '\u00a0'));

export const textRun = (text: string, look: IRunOptions = {}): TextRun =>
  new TextRun({ ...look, text: writableInXml(text).replaceAll('\n', ' ') });

export const inlineRuns = (tokens: Token[], writing: Writing, style: InlineStyle = {}): ParagraphChild[] =>
  tokens.flatMap((token) => runsOf(token, writing, style));

function runsOf(token: Token, writing: Writing, style: InlineStyle): ParagraphChild[] {
  const children = childrenOf(token);
  if (isToken(token, 'image')) return [pictureRun(token, writing)];
  if (isToken(token, 'link')) return linkRuns(token, writing, style);
  if (token.type === 'strong') return inlineRuns(children, writing, { ...style, bold: true });
  if (token.type === 'em') return inlineRuns(children, writing, { ...style, italics: true });
  if (token.type === 'codespan') return [textRun(token.text, { bold: style.bold, font: codeFont })];
  if (token.type === 'checkbox') return [textRun(token.checked ? '☑ ' : '☐ ')];
  // The tag is the only way to break a line in a table's cell.
  if (token.type === 'br' || /^<br\s*\/?>$/i.test(token.raw)) return [new TextRun({ break: 1 })];
  if (children.length > 0) return inlineRuns(children, writing, style);
  return [textRun(unescapeHtml('text' in token ? token.text : token.raw), style)];
}

function linkRuns(
  { href, text, tokens }: Tokens.Link,
  writing: Writing,
  style: InlineStyle,
): ParagraphChild[] {
  if (writing.portable) {
    const address = text === href ? [] : [textRun(` (${href})`, { bold: style.bold })];
    return [...inlineRuns(tokens, writing, style), ...address];
  }
  const children = inlineRuns(tokens, writing, { ...style, style: 'Hyperlink' });
  return href ? [new ExternalHyperlink({ link: writableInXml(href), children })] : children;
}

function pictureRun({ href, text }: Tokens.Image, { media }: Writing): ParagraphChild {
  const words = writableInXml(unescapeHtml(text));
  const picture = media?.get(href);
  if (!picture) return textRun(`[${words || href}]`, { italics: true });
  const scale = Math.min(1, maxImageWidth / picture.width);
  return new ImageRun({
    type: picture.ext,
    data: picture.data,
    transformation: { width: Math.round(picture.width * scale), height: Math.round(picture.height * scale) },
    altText: { name: words || 'image', description: words, title: words },
  });
}
