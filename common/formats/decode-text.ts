/** A text from an unknown program: Chinese Windows writes in its own encoding and doesn't say so. */
export function decodeText(bytes: Uint8Array, otherwise = 'utf-8'): string {
  const isUtf16 = bytes[0] === 0xff && bytes[1] === 0xfe;
  const encoding = isUtf16 ? 'utf-16le' : ['utf-8', 'gb18030'].find((name) => isWrittenIn(name, bytes));
  return new TextDecoder(encoding ?? otherwise).decode(bytes);
}

function isWrittenIn(encoding: string, bytes: Uint8Array): boolean {
  try {
    new TextDecoder(encoding, { fatal: true }).decode(bytes);
    return true;
  } catch {
    return false;
  }
}
