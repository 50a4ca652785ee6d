import { readWorkbook } from '../excel/read-workbook.ts';

export async function workbookText(bytes: Buffer): Promise<string> {
  const { SheetNames, Sheets } = await readWorkbook(bytes, { plain: true });
  return SheetNames.map((name) => {
    const rows = (Sheets[name]?.['!data'] ?? []).map((row) =>
      Array.from(row ?? [], (cell) => cell?.w?.replace(/(?<!\s)\s*[\r\n]\s*/g, ' ') ?? '')
        .join('\t')
        .replace(/\t+$/, ''),
    );
    return { name, text: rows.filter(Boolean).join('\n') };
  })
    .filter(({ text }) => text)
    .map(({ name, text }) => `## 工作表:${name}\n${text}`)
    .join('\n\n');
}
