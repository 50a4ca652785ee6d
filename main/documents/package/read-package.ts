import { ArchiveError } from '../../../common/archives/unpack.ts';
import { readZip } from '../../../common/archives/zip.ts';

/** The parts of an Office file by name, in the order in which they are stored. */
export type PackageParts = Map<string, Buffer>;

/** What one Office file may unpack to. */
export const packageLimits = { maxBytes: 200 * 1024 * 1024, maxFiles: 20_000 };

export class InvalidPackageError extends Error {
  constructor(cause?: unknown) {
    super('不是有效的 Office 文件(可能是老格式 .doc/.xls/.ppt,请另存为新格式)', { cause });
    this.name = 'InvalidPackageError';
  }
}

/** Unpacks the wanted parts. A file that is damaged, protected or unpacks to too much is refused. */
export async function readZipEntries(
  bytes: Buffer,
  wanted?: (name: string) => boolean,
): Promise<PackageParts> {
  try {
    return await readZip(bytes, { ...packageLimits, include: wanted });
  } catch (error) {
    const isDamaged = error instanceof ArchiveError && error.fault === 'damaged';
    throw isDamaged ? new InvalidPackageError(error) : error;
  }
}

const mainParts = { docx: 'word/document.xml', xlsx: 'xl/workbook.xml', pptx: 'ppt/presentation.xml' };
export type PackageKind = keyof typeof mainParts;

/**
 * The same, but also refuses a file of another type under this kind's name.
 * Without `wanted` every part is proved: do that before a library opens the file, as they know no limit.
 */
export async function readPackage(
  bytes: Buffer,
  kind: PackageKind,
  wanted: (name: string) => boolean = () => true,
): Promise<PackageParts> {
  const parts = await readZipEntries(bytes, (name) => name === mainParts[kind] || wanted(name));
  if (!parts.has(mainParts[kind])) throw new InvalidPackageError();
  return parts;
}

/** Empty for a part that is missing. */
export const partText = (parts: PackageParts, name: string): string =>
  parts.get(name)?.toString('utf8') ?? '';

export const slidePart = /^ppt\/slides\/slide(\d+)\.xml$/;

/** The names that fit, ordered by the number in the pattern's group. */
export function numberedParts(parts: PackageParts, pattern: RegExp): string[] {
  const numberOf = (name: string) => Number(pattern.exec(name)?.[1]);
  return [...parts.keys()].filter((name) => pattern.test(name)).sort((a, b) => numberOf(a) - numberOf(b));
}
