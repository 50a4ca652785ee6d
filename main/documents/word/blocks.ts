import { HeadingLevel, Paragraph, Table, TableCell, TableRow } from 'docx';
import type { Token, Tokens } from 'marked';
import { displayWidth } from '../excel/cell-value.ts';
import { codeFont, inlineRuns, textRun, unescapeHtml } from './inline-runs.ts';
import { childrenOf, isToken } from './read-markdown.ts';
import type { Writing } from './writing.ts';

type Block = Paragraph | Table;

export const numberingName = 'num';
/** In twips, as are all spacings here. */
export const listIndent = (level: number) => ({ left: 360 * (level + 1), hanging: 260 });

const headingLevels = [
  HeadingLevel.HEADING_1,
  HeadingLevel.HEADING_2,
  HeadingLevel.HEADING_3,
  HeadingLevel.HEADING_4,
];
const shaded = (fill: string) => ({ type: 'clear', color: 'auto', fill }) as const;
const rule = { style: 'single', size: 6, color: 'D0D7DE', space: 1 } as const;

export const blocks = (tokens: Token[], writing: Writing): Block[] =>
  tokens.flatMap((token) => blocksOf(token, writing));

function blocksOf(token: Token, writing: Writing): Block[] {
  const children = childrenOf(token);
  if (isToken(token, 'list')) return list(token, 0, writing);
  if (isToken(token, 'table')) return [table(token, writing), new Paragraph({})];
  if (isToken(token, 'heading')) {
    const heading = headingLevels[Math.min(token.depth, 4) - 1];
    return [new Paragraph({ heading, children: inlineRuns(children, writing) })];
  }
  if (token.type === 'blockquote') return blocks(children, writing);
  if (token.type === 'code') return codeLines(token.text);
  if (token.type === 'hr') return [new Paragraph({ border: { bottom: rule } })];
  if (token.type === 'space' || token.type === 'def') return [];
  const runs =
    children.length > 0 ? inlineRuns(children, writing) : [textRun(unescapeHtml(token.raw.trim()))];
  return [new Paragraph({ children: runs, spacing: { after: 120 } })];
}

function codeLines(code: string): Paragraph[] {
  const runOf = (line: string) => textRun(line, { font: codeFont, size: 19 });
  return code
    .split('\n')
    .map((line) => new Paragraph({ children: [runOf(line)], shading: shaded('F6F8FA') }));
}

function table({ header, rows }: Tokens.Table, writing: Writing): Table {
  const cellOf = ({ tokens, align, header: isHeader }: Tokens.TableCell) =>
    new TableCell({
      children: [
        new Paragraph({
          children: inlineRuns(tokens, writing, isHeader ? { bold: true } : {}),
          alignment: align ?? undefined,
        }),
      ],
      shading: isHeader ? shaded('F2F4F7') : undefined,
      margins: { top: 60, bottom: 60, left: 100, right: 100 },
    });
  const line = { style: 'single', size: 4, color: 'D0D7DE' } as const;
  return new Table({
    columnWidths: columnWidths([header, ...rows]),
    borders: {
      top: line,
      bottom: line,
      left: line,
      right: line,
      insideHorizontal: line,
      insideVertical: line,
    },
    width: { size: 100, type: 'pct' },
    rows: [
      new TableRow({ children: header.map(cellOf), tableHeader: true }),
      ...rows.map((cells) => new TableRow({ children: cells.map(cellOf) })),
    ],
  });
}

/** Shares an A4 page's text width by how much each column holds. */
function columnWidths(rows: Tokens.TableCell[][]): number[] {
  const weights = (rows[0] ?? []).map(
    (_, column) =>
      Math.min(
        40,
        rows.reduce((most, row) => Math.max(most, displayWidth(row[column]?.text)), 4),
      ) + 6,
  );
  const total = weights.reduce((sum, weight) => sum + weight, 0);
  return weights.map((weight) => Math.floor((9026 * weight) / total));
}

function list({ items, ordered }: Tokens.List, level: number, writing: Writing): Block[] {
  const instance = ++writing.lists;
  const marking = ordered
    ? { numbering: { reference: numberingName, level, instance } }
    : { bullet: { level } };
  return items.flatMap(({ tokens }, index) => {
    const { words, rest } = splitItem(tokens);
    const runs = inlineRuns(words, writing);
    const marked = writing.portable
      ? { children: [textRun(ordered ? `${index + 1}. ` : '• '), ...runs] }
      : { children: runs, ...marking };
    return [
      new Paragraph({ ...marked, indent: listIndent(level), spacing: { after: 60 } }),
      ...rest.flatMap((token) =>
        isToken(token, 'list') ? list(token, 1, writing) : blocksOf(token, writing),
      ),
    ];
  });
}

/** The text that a list item begins with, its paragraphs a line each, and the lists, code or tables below it. */
function splitItem(tokens: Token[]): { words: Token[]; rest: Token[] } {
  const firstBlock = tokens.findIndex(
    ({ type }) => !['checkbox', 'text', 'paragraph', 'space'].includes(type),
  );
  const end = firstBlock < 0 ? tokens.length : firstBlock;
  const words = tokens
    .slice(0, end)
    .filter(({ type }) => type !== 'space')
    .flatMap((token, index): Token[] =>
      index > 0 && token.type === 'paragraph' ? [{ type: 'br', raw: '' }, token] : [token],
    );
  return { words, rest: tokens.slice(end) };
}
