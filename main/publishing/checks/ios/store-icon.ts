import { exists, readBytes } from '../app-files.ts';
import type { CheckContext } from '../check-context.ts';
import { type CheckSpec, failsIf, unknownValue } from '../check-item.ts';
import type { IosFacts } from './ios-facts.ts';

const pngSignature = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10]);
const headerBytes = 26;
const colourTypesWithAlpha = [4, 6];

function parsePngHeader(bytes: Buffer) {
  const isPng = bytes.subarray(0, 8).equals(pngSignature) && bytes.toString('latin1', 12, 16) === 'IHDR';
  if (!isPng || bytes.length < headerBytes) return undefined;
  return {
    size: `${bytes.readUInt32BE(16)}×${bytes.readUInt32BE(20)}`,
    hasAlpha: colourTypesWithAlpha.includes(bytes.readUInt8(25)),
  };
}

export async function storeIconCheck(
  context: CheckContext,
  { icon, iconFiles }: IosFacts,
): Promise<CheckSpec> {
  const check = { id: 'ios.icon1024', severity: 'block' } as const;
  // A layered icon is a folder, from which the build draws every size.
  const isLayered = icon?.endsWith('.icon') && (await exists(context, `${icon}/icon.json`));
  if (isLayered) return { ...check, status: 'pass' };
  const bytes = icon && (await readBytes(context, icon, headerBytes));
  const png = bytes ? parsePngHeader(bytes) : undefined;
  const reason = !png ? 'missing' : png.size !== '1024×1024' ? 'size' : png.hasAlpha ? 'alpha' : undefined;
  return {
    ...check,
    status: failsIf(reason),
    reason,
    vars: { size: png?.size ?? unknownValue },
    fix: { files: iconFiles, aiFixable: png !== undefined },
  };
}
