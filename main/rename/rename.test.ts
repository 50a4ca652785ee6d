import { mkdtemp, readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import type { CloudAppDetail } from '../../shared/records/publishing/cloud-app.ts';
import { CloudError } from '../operations/errors.ts';
import { makeProjects, writeFiles } from '../projects/projects.fixture.ts';
import { checkAppStoreName } from './app-store-name.ts';
import { applyNativeRename } from './native-rename.ts';
import { rewriteRenameMemory } from './rename-memory.ts';
import { renameProduct } from './rename-product.ts';

const folderWith = async (files: Record<string, string>) =>
  writeFiles(await mkdtemp(join(tmpdir(), 'tova-rename-')), files);
const read = (...path: string[]) => readFile(join(...path), 'utf8');
const plist = (entries: Record<string, string>) =>
  Object.entries(entries)
    .map(([key, value]) => `<key>${key}</key>\n  <string>${value}</string>`)
    .join('\n');
const strings = (name: string) => `<string name="app_name" translatable="false">${name}</string>`;
const res = 'android/app/src/main/res';

describe("an app's own files", () => {
  it('get the new name where people see it, and keep everything else', async () => {
    const appJson = (name: string) =>
      `${JSON.stringify(
        {
          expo: {
            name: 'Foo',
            ios: { infoPlist: { CFBundleDisplayName: name } },
            locales: { zh: './locales/zh.json', id: '../outside.json' },
            plugins: [['camera', { cameraPermission: `${name} scans codes for Foo Ltd` }]],
          },
        },
        null,
        4,
      )}\n`;
    const changed: Record<string, [before: string, after: string]> = {
      'app.json': [appJson('Foo'), appJson("B&B's")],
      'locales/zh.json': [
        '{"ios":{"CFBundleDisplayName":"Foo"}}',
        `{\n  "ios": {\n    "CFBundleDisplayName": "B&B's"\n  }\n}`,
      ],
      'ios/App/Info.plist': [
        plist({
          CFBundleName: 'Foo',
          CFBundleDisplayName: 'Old',
          NSCameraUsageDescription: 'Foo scans&#8230;',
        }),
        plist({
          CFBundleName: 'Foo',
          CFBundleDisplayName: "B&amp;B's",
          NSCameraUsageDescription: "B&amp;B's scans…",
        }),
      ],
      [`${res}/values/strings.xml`]: [strings('Other'), strings("B&amp;B\\'s")],
      'android/app/src/main/AndroidManifest.xml': [
        '<application android:label="Foo"><activity android:label="Foo"/>',
        `<application android:label="B&amp;B's"><activity android:label="Foo"/>`,
      ],
      'lib/i18n.tsx': [
        '"app.title": "Foo", "app.title": "别名"',
        `"app.title": "B&B's", "app.title": "别名"`,
      ],
      'server/src/app/page.tsx': ['「Foo」的后端接口服务', "「B&B's」的后端接口服务"],
    };
    const kept = {
      'app.config.ts': 'export default { name: "Foo" }',
      'ios/App.xcodeproj/project.pbxproj': 'PRODUCT_NAME = Foo;',
      'ios/Share/Info.plist': `${plist({ CFBundleDisplayName: 'Foo' })}<key>NSExtension</key>`,
      'ios/Watch/Info.plist': plist({ CFBundleDisplayName: '$(PRODUCT_NAME)' }),
      [`${res}/values-zh/strings.xml`]: strings('别名'),
    };
    const side = (at: 0 | 1) => ({
      ...kept,
      ...Object.fromEntries(Object.entries(changed).map(([file, texts]) => [file, texts[at]])),
    });
    const root = await folderWith(side(0));

    const { manual, current } = await applyNativeRename(root, ['Foo'], "B&B's");

    for (const [file, text] of Object.entries(side(1))) expect(await read(root, file), file).toBe(text);
    expect(manual).toEqual(['../outside.json', 'app.config.ts', 'ios/App.xcodeproj/project.pbxproj']);
    expect(current).toBe('Foo');
  });

  it('lose a name that they only had under the icon', async () => {
    const appJson = (name: string) => ({ expo: { name, plugins: [{ cameraPermission: `${name} scans` }] } });
    const root = await folderWith({
      'app.json': JSON.stringify(appJson('Foo')),
      'lib/i18n.tsx': '"app.title": "Foo"',
    });
    for (const _run of [1, 2]) await applyNativeRename(root, ['Foo: Notes'], 'Foo Bar');
    expect(JSON.parse(await read(root, 'app.json'))).toEqual(appJson('Foo Bar'));
    expect(await read(root, 'lib/i18n.tsx')).toBe('"app.title": "Foo Bar"');
  });

  it('are all put back when one cannot be written', async () => {
    const root = await folderWith({
      'app.json': '{"expo":{"name":"Foo"}}',
      'lib/i18n.tsx': '"app.title": "Foo"',
    });
    const write = (path: string, text: string) =>
      path.endsWith('i18n.tsx') ? Promise.reject(new Error('full')) : writeFile(path, text);
    await expect(applyNativeRename(root, ['Foo'], 'Bar', write)).rejects.toThrow('full');
    expect(await read(root, 'app.json')).toBe('{"expo":{"name":"Foo"}}');
  });
});

describe("the agent's memory", () => {
  const names = { store: 'Bar: Notes', short: 'Bar' };

  it('learns the new name once', async () => {
    const dir = await folderWith({
      '.velmora/brief.json': '{"status":"draft","mustHave":["Share a draft"]}',
    });
    for (const _run of [1, 2]) expect(await rewriteRenameMemory(dir, ['draft', 'Bar'], names)).toEqual([]);
    expect(JSON.parse(await read(dir, '.velmora/brief.json'))).toEqual({
      status: 'draft',
      mustHave: ['Share a Bar'],
    });
    expect(await read(dir, '.velmora/decisions.md')).toMatch(
      /^- 产品已改名:draft → Bar: Notes\(手机桌面显示 Bar\)[^\n]*\n$/,
    );
  });

  it('names what it could not change, and leaves that as it is', async () => {
    const dir = await folderWith({ '.velmora/brief.json': '{', '.velmora/decisions.md': 'x'.repeat(3990) });
    expect(await rewriteRenameMemory(dir, ['Foo'], names)).toEqual(['brief.json', 'decisions.md']);
    expect(await read(dir, '.velmora/decisions.md')).toHaveLength(3990);
  });
});

describe('an app that the cloud knows', () => {
  it.each([
    { when: 'all goes well', name: 'New', desk: 'New' },
    { when: 'it is in a store', stage: 'store', name: 'New', desk: 'Old' },
    { when: 'nobody is signed in', loggedIn: false, name: 'New', desk: 'Old' },
    { when: 'the cloud fails', status: 500, name: 'New', desk: 'New' },
    { when: 'the cloud fails and must not', status: 500, strict: true, name: 'Old', desk: 'Old' },
    { when: 'the cloud refuses the name', status: 409, name: 'Old', desk: 'Old' },
    { when: 'its folder can be read only', canNote: false, name: 'Old', desk: 'Old' },
  ])(
    'is $name, and $desk under its icon, when $when',
    async ({ stage = 'draft', loggedIn = true, canNote = true, status, strict, name, desk }) => {
      const { projects, git } = await makeProjects();
      const project = await projects.create('Old', 'app', [], () => {});
      // Settings at the top level stay there.
      await writeFile(join(project.dir, 'app.json'), '{\n    "name": "Old"\n}\n');
      const detail = { app: { stage } } as CloudAppDetail;
      const renaming = renameProduct(
        {
          cloud: {
            getApp: async () => detail,
            renameApp: async () =>
              status ? Promise.reject(new CloudError({ status, message: 'no' })) : detail,
          },
          loggedIn: () => loggedIn,
          list: () => projects.list(),
          cloudAppIdOf: async () => 'app',
          whileNaming: (_ids, change) => change(),
          rename: ({ id }, ...rest) => projects.rename(id, ...rest),
          renaming: async () => {
            if (!canNote) throw new Error('no right to write');
          },
          renamed: async () => {},
        },
        project,
        ' New ',
        strict,
      );
      await (name === 'Old' ? expect(renaming).rejects.toThrow('no') : renaming);
      expect((await projects.get(project.id))?.name).toBe(name);
      expect(await read(project.dir, 'app.json')).toBe(`{\n    "name": "${desk}"\n}\n`);
      await git.stop();
    },
  );
});

it.each([
  ['taken', '2'],
  ['free', '1'],
])(
  'a name in the App Store is %s for the app %s, though two countries stay silent',
  async (expected, ownId) => {
    const ask: typeof fetch = async (url) =>
      String(url).includes('country=cn')
        ? Response.json({ results: [{ trackName: 'FOO ', trackId: 1 }] })
        : new Response('', { status: 503 });
    expect(await checkAppStoreName('Foo', ownId, ask)).toBe(expected);
    expect(await checkAppStoreName('Foo', ownId, () => Promise.reject(new Error('offline')))).toBe('unknown');
  },
);
