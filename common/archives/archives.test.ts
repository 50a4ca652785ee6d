import { mkdir, mkdtemp, readFile, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { crc32, deflateRawSync } from 'node:zlib';
import { create } from 'tar';
import { beforeEach, describe, expect, test } from 'vitest';
import { collectFiles } from '../files/walk-files.ts';
import { untar } from './tar.ts';
import type { UnpackOptions } from './unpack.ts';
import { unzip } from './zip.ts';

const roomy = { maxBytes: 10_000_000, maxFiles: 100 };
const text = '澄舟 '.repeat(5_000);
const long = '0123456789abcdef'.repeat(100_000);

let root: string;
let target: string;
beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), 'tova-archives-'));
  target = join(root, 'out');
  await mkdir(target);
  await mkdir(join(root, 'in/页面'), { recursive: true });
  await writeFile(join(root, 'in/页面/首页.txt'), text);
  await writeFile(join(root, 'in/long'), long);
  await writeFile(join(root, 'in/tiny'), 'x');
  await writeFile(join(root, 'in/empty'), '');
  await symlink('/etc', join(root, 'in/way-out'));
});

interface Packed {
  name: string | Buffer;
  data: string;
  link?: boolean;
}

/** A zip file as other programs write them; its names may be as hostile as a test wants. */
async function zipOf(files: Packed[]): Promise<string> {
  const bodies: Buffer[] = [];
  const list: Buffer[] = [];
  let at = 0;
  for (const { name, data, link = false } of files) {
    const path = Buffer.from(name);
    const packed = deflateRawSync(data);
    const facts = Buffer.alloc(26);
    facts.writeUInt16LE(8, 4);
    facts.writeUInt32LE(crc32(data), 10);
    facts.writeUInt32LE(packed.length, 14);
    facts.writeUInt32LE(Buffer.byteLength(data), 18);
    facts.writeUInt16LE(path.length, 22);
    const place = Buffer.alloc(14);
    place.writeUInt32LE(link ? 0xa1ff0000 : 0x81a40000, 6);
    place.writeUInt32LE(at, 10);
    const body = Buffer.concat([Buffer.from('PK\x03\x04'), facts, path, packed]);
    list.push(Buffer.from('PK\x01\x02\0\x03'), facts, place, path);
    bodies.push(body);
    at += body.length;
  }
  const end = Buffer.alloc(18);
  end.writeUInt16LE(files.length, 6);
  end.writeUInt32LE(Buffer.concat(list).length, 8);
  end.writeUInt32LE(at, 12);
  const archive = join(root, 'made.zip');
  await writeFile(archive, Buffer.concat([...bodies, ...list, Buffer.from('PK\x05\x06'), end]));
  return archive;
}

const formats: [
  string,
  (archive: string, folder: string, options: UnpackOptions) => Promise<{ links: string[] }>,
  () => Promise<string>,
][] = [
  [
    'zip',
    unzip,
    () =>
      zipOf([
        { name: '页面/首页.txt', data: text },
        { name: 'long', data: long },
        { name: 'tiny', data: 'x' },
        { name: 'empty', data: '' },
        { name: 'way-out', data: '/etc', link: true },
      ]),
  ],
  [
    'tar.gz',
    untar,
    async () => {
      await create({ gzip: true, file: join(root, 'in.tgz'), cwd: join(root, 'in') }, ['.']);
      return join(root, 'in.tgz');
    },
  ],
];

describe.each(formats)('%s', (_name, unpack, pack) => {
  test('gives back the files and makes no links', async () => {
    const { links } = await unpack(await pack(), target, roomy);
    expect(links.map((path) => path.replace(/^\.\//, ''))).toEqual(['way-out']);
    expect(await collectFiles(target, { sort: true })).toEqual(['empty', 'long', 'tiny', '页面/首页.txt']);
    expect(await readFile(join(target, '页面/首页.txt'), 'utf8')).toBe(text);
    expect((await readFile(join(target, 'long'), 'utf8')) === long).toBe(true);
  });

  test('stops at its limits and leaves out what is not wanted', async () => {
    const archive = await pack();
    await expect(unpack(archive, target, { ...roomy, maxBytes: 1_000 })).rejects.toMatchObject({
      fault: 'too-big',
    });
    await expect(unpack(archive, target, { ...roomy, maxFiles: 2 })).rejects.toMatchObject({
      fault: 'too-many',
    });
    await unpack(archive, target, {
      maxBytes: 1,
      maxFiles: 3,
      include: (path) => !/页面|long/.test(path),
    });
    expect(await readFile(join(target, 'tiny'), 'utf8')).toBe('x');
  });

  test('tells a damaged archive', async () => {
    const archive = await pack();
    const bytes = await readFile(archive);
    bytes.fill(0x55, 60, 160);
    await writeFile(archive, bytes);
    await expect(unpack(archive, target, roomy)).rejects.toMatchObject({ fault: 'damaged' });
  });
});

test('a zip file that wants to leave its folder writes nothing', async () => {
  for (const path of ['../out.txt', '/tmp/out.txt', 'a/../../out.txt', '..\\out.txt']) {
    const archive = await zipOf([
      { name: 'fine.txt', data: 'fine' },
      { name: path, data: 'bad' },
    ]);
    await expect(unzip(archive, target, roomy), path).rejects.toMatchObject({ fault: 'unsafe' });
  }
  expect(await collectFiles(target)).toEqual([]);
});

test.each([
  ['\xca\xd7\xd2\xb3.txt', '首页.txt'],
  ['caf\xe9.txt', 'café.txt'],
])('names that are no UTF-8 are read: %#', async (bytes, name) => {
  await unzip(await zipOf([{ name: Buffer.from(bytes, 'latin1'), data: 'x' }]), target, roomy);
  expect(await collectFiles(target)).toEqual([name]);
});
