import { posix } from 'node:path';
import { writeZip } from '../../../common/archives/write-zip.ts';
import { escapeXml } from '../../../common/formats/xml-text.ts';

const declaration = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
const packages = 'http://schemas.openxmlformats.org/package/2006';
const packageType = (kind: string) => `application/vnd.openxmlformats-package.${kind}+xml`;

/** What parts are to each other, and what a part is. */
export const officeRelations = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
export const officeType = (kind: string): string =>
  `application/vnd.openxmlformats-officedocument.${kind}+xml`;

/** The parts of an Office file that is yet to be written, and how they hang together. */
export class NewPackage {
  private readonly parts = new Map<string, string | Buffer>();
  private readonly types = [
    `<Default Extension="rels" ContentType="${packageType('relationships')}"/>`,
    ...['png', 'jpeg', 'gif'].map((ext) => `<Default Extension="${ext}" ContentType="image/${ext}"/>`),
  ];
  private readonly relations = new Map<string, string[]>();

  constructor(creator: string) {
    const part = 'docProps/core.xml';
    const xml = `<cp:coreProperties xmlns:cp="${packages}/metadata/core-properties" xmlns:dc="http://purl.org/dc/elements/1.1/" xmlns:dcterms="http://purl.org/dc/terms/" xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance"><dc:creator>${escapeXml(creator)}</dc:creator><dcterms:created xsi:type="dcterms:W3CDTF">${new Date().toISOString()}</dcterms:created></cp:coreProperties>`;
    this.addXml(part, packageType('core-properties'), xml);
    this.relate('', `${packages}/relationships/metadata/core-properties`, part);
  }

  addXml(part: string, type: string, xml: string): void {
    this.parts.set(part, declaration + xml);
    this.types.push(`<Override PartName="/${part}" ContentType="${type}"/>`);
  }

  /** A picture that ends in png, jpeg or gif. */
  addPicture(part: string, data: Buffer): void {
    this.parts.set(part, data);
  }

  /** Answers the id by which `source` refers to `target`. The file itself is the source without a name. */
  relate(source: string, type: string, target: string): string {
    const listed = this.relations.get(source) ?? [];
    const id = `rId${listed.length + 1}`;
    const way = posix.relative(posix.dirname(source), target);
    const relation = `<Relationship Id="${id}" Type="${type}" Target="${way}"/>`;
    this.relations.set(source, [...listed, relation]);
    return id;
  }

  toBytes(): Promise<Buffer> {
    const relations = [...this.relations].map(([source, listed]): [string, string] => [
      source.replace(/[^/]*$/, (name) => `_rels/${name}.rels`),
      `${declaration}<Relationships xmlns="${packages}/relationships">${listed.join('')}</Relationships>`,
    ]);
    const types = `${declaration}<Types xmlns="${packages}/content-types">${this.types.join('')}</Types>`;
    return writeZip([['[Content_Types].xml', types], ...relations, ...this.parts]);
  }
}
