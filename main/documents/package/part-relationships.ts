import { posix } from 'node:path';
import { elements, ownAttribute } from '../../../common/formats/xml-scan.ts';
import { type PackageParts, partText } from './read-package.ts';

/** The parts that a part refers to, by their ids. */
export function partRelationships(parts: PackageParts, partPath: string): Map<string, string> {
  const { dir, base } = posix.parse(partPath);
  const listed = elements(partText(parts, `${dir}/_rels/${base}.rels`), 'Relationship');
  return new Map(
    listed.flatMap((xml): [string, string][] => {
      const [id, target] = ['Id', 'Target'].map((key) => ownAttribute(xml, key));
      return id && target ? [[id, posix.resolve('/', dir, target).slice(1)]] : [];
    }),
  );
}
