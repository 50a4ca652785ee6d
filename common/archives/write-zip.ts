import { promisify } from 'node:util';
import { crc32, deflateRaw } from 'node:zlib';

const deflate = promisify(deflateRaw);

/** A zip file of these files, in their order. For fewer than 65,536 files and less than 4 GiB. */
export async function writeZip(files: Iterable<readonly [string, Buffer | string]>): Promise<Buffer> {
  const bodies: Buffer[] = [];
  const list: Buffer[] = [];
  let at = 0;
  for (const [path, content] of files) {
    const name = Buffer.from(path);
    const data = typeof content === 'string' ? Buffer.from(content) : content;
    const packed = await deflate(data);
    const facts = factsOf(name, data, packed);
    const place = Buffer.alloc(14);
    place.writeUInt32LE(at, 10);
    const body = Buffer.concat([Buffer.from('PK\x03\x04'), facts, name, packed]);
    bodies.push(body);
    list.push(Buffer.concat([Buffer.from('PK\x01\x02\x14\0'), facts, place, name]));
    at += body.length;
  }
  const directory = Buffer.concat(list);
  const end = Buffer.alloc(22);
  end.write('PK\x05\x06');
  end.writeUInt16LE(list.length, 8);
  end.writeUInt16LE(list.length, 10);
  end.writeUInt32LE(directory.length, 12);
  end.writeUInt32LE(at, 16);
  return Buffer.concat([...bodies, directory, end]);
}

/** What stands both before a file and in the list of files. */
function factsOf(name: Buffer, data: Buffer, packed: Buffer): Buffer {
  const facts = Buffer.alloc(26);
  facts.writeUInt16LE(20, 0); // readable from version 2.0 on
  facts.writeUInt16LE(0x800, 2); // the name is UTF-8
  facts.writeUInt16LE(8, 4); // deflated
  facts.writeUInt16LE(0x21, 8); // 1 January 1980, as in the files of office programs
  facts.writeUInt32LE(crc32(data), 10);
  facts.writeUInt32LE(packed.length, 14);
  facts.writeUInt32LE(data.length, 18);
  facts.writeUInt16LE(name.length, 22);
  return facts;
}
