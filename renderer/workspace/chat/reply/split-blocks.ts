const fenceLine = /^\s*(`{3,}|~{3,})(.*)$/;
const listItem = /^(?:[-+*]|\d+[.)])(?:\s|$)/;
/** Past this size even a list is parted between its items. */
const longBlock = 1500;

/**
 * Parts growing Markdown where what follows can't change what went before,
 * so that only the last block has to be read again when more text arrives.
 */
export function splitBlocks(text: string): string[] {
  const blocks: string[] = [];
  let block = '';
  let fence = '';
  let afterBlank = false;
  for (const line of text.split('\n')) {
    const begins = listItem.test(line) ? block.length > longBlock : afterBlank && /^\S/.test(line);
    if (begins && !fence && block) {
      blocks.push(block);
      block = '';
    }
    block += `${line}\n`;
    fence = fenceAfter(line, fence);
    afterBlank = line.trim() === '';
  }
  return [...blocks, block];
}

/** The marks of the code fence that is open after this line. */
function fenceAfter(line: string, open: string): string {
  const [, marks = '', rest = ''] = fenceLine.exec(line) ?? [];
  if (open) return marks.startsWith(open) && !rest.trim() ? '' : open;
  return rest.includes('`') ? '' : marks;
}
