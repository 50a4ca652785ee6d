const signature = [137, 80, 78, 71, 13, 10, 26, 10];
const colorTypesWithAlpha = [4, 6];

export interface PictureFacts {
  w: number;
  h: number;
  hasAlpha: boolean;
}

/** From the first 26 bytes; null for what is no PNG. */
export function pngFacts(bytes: Uint8Array): PictureFacts | null {
  if (bytes.length < 26 || signature.some((byte, at) => bytes[at] !== byte)) return null;
  const head = new DataView(bytes.buffer, bytes.byteOffset, 26);
  return {
    w: head.getUint32(16),
    h: head.getUint32(20),
    hasAlpha: colorTypesWithAlpha.includes(head.getUint8(25)),
  };
}
