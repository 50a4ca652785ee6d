export type IconIssue = 'missing' | 'default' | 'size' | 'alpha';

export interface IconFacts {
  w: number;
  h: number;
  hasAlpha: boolean;
}

const pngSignature = [137, 80, 78, 71, 13, 10, 26, 10];
const colorTypesWithAlpha = [4, 6];

/** null for what is no PNG. */
export function pngFacts(bytes: Uint8Array): IconFacts | null {
  if (bytes.length < 26 || pngSignature.some((byte, at) => bytes[at] !== byte)) return null;
  const head = new DataView(bytes.buffer, bytes.byteOffset, 26);
  return {
    w: head.getUint32(16),
    h: head.getUint32(20),
    hasAlpha: colorTypesWithAlpha.includes(head.getUint8(25)),
  };
}

export function iconIssues({ w, h, hasAlpha }: IconFacts, isDefault: boolean): IconIssue[] {
  const found = { default: isDefault, size: w !== h || w < 1024, alpha: hasAlpha };
  return (['default', 'size', 'alpha'] as const).filter((issue) => found[issue]);
}
