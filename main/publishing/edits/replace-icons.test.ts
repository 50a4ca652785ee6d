import { mkdtemp, readdir, readFile, symlink } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { writeFiles } from '../../projects/projects.fixture.ts';
import { editAppJson } from '../../projects/records/app-json.ts';
import { replaceAppIcons } from './replace-icons.ts';

const picture = sharp({ create: { width: 256, height: 256, channels: 4, background: '#10203080' } });
const png = new Uint8Array(await picture.png().toBuffer());
const images = { icon: png, foreground: png, backgroundColor: '#AABBCC' };

const newFolder = () => mkdtemp(join(tmpdir(), 'icons-'));
const appWith = async (expo: object) =>
  writeFiles(await newFolder(), { 'app.json': JSON.stringify({ expo }) });

test('the icon loses its alpha channel, the foreground keeps it, and the settings name both', async () => {
  const adaptiveIcon = { backgroundImage: './old.png', monochromeImage: './mono.png' };
  const dir = await appWith({
    icon: './app.jpg',
    ios: { icon: './ios.png' },
    android: { package: 'a.b', adaptiveIcon },
  });
  const [icon, foreground] = ['assets/images/icon.png', 'assets/images/android-icon-foreground.png'];
  const replacing = replaceAppIcons(dir, images);
  await editAppJson(dir, (edited) => Object.assign(edited.android as object, { versionCode: 7 }));
  expect(await replacing).toEqual({ paths: [icon, foreground, 'ios.png'] });

  for (const path of [icon, 'ios.png']) {
    const { data, info } = await sharp(join(dir, path)).raw().toBuffer({ resolveWithObject: true });
    expect([info.channels, ...data.subarray(0, 3)]).toEqual([3, 0x10, 0x20, 0x30]);
  }
  expect(new Uint8Array(await readFile(join(dir, foreground)))).toEqual(png);
  expect(JSON.parse(await readFile(join(dir, 'app.json'), 'utf8')).expo).toEqual({
    icon: `./${icon}`,
    ios: { icon: './ios.png' },
    android: {
      package: 'a.b',
      versionCode: 7,
      adaptiveIcon: {
        monochromeImage: './mono.png',
        foregroundImage: `./${foreground}`,
        backgroundColor: '#aabbcc',
      },
    },
  });
});

test.each([
  ['pubb.icon.notPng', { icon: new Uint8Array(200) }, {}],
  ['pubb.icon.unreadable', { icon: png.slice(0, 120).fill(0, 8) }, {}],
  ['pubb.icon.badColor', { backgroundColor: '#fff' }, {}],
  ['pubb.icon.outside', {}, { ios: { icon: './linked/icon.png' } }],
])('%s, and nothing is written', async (code, given, expo) => {
  const [dir, elsewhere] = [await appWith(expo), await newFolder()];
  await symlink(elsewhere, join(dir, 'linked'));
  await expect(replaceAppIcons(dir, { ...images, ...given })).rejects.toMatchObject({ code });
  expect([await readdir(dir), await readdir(elsewhere)]).toEqual([['app.json', 'linked'], []]);
});
