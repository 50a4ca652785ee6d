import { symlink } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestCloud } from '../../../dev/cloud/control/test-cloud.fixture.ts';
import { publish } from '../../../shared/bridge/areas/release/publish.ts';
import { testFolder, testSession } from '../../account/session.fixture.ts';
import { readTokens } from '../../account/tokens.ts';
import { makeCloudApps } from '../../cloud/apps/ensure-cloud-app.ts';
import { createCloudClient } from '../../cloud/client.ts';
import { createModel } from '../../models/create-model.ts';
import { quietRegistry } from '../../operations/registry.fixture.ts';
import { makeProjects, writeFiles } from '../../projects/projects.fixture.ts';
import { readAppJson } from '../../projects/records/app-json.ts';
import { ProjectSettings } from '../../projects/records/settings.ts';
import { registerOneClickFixes } from '../app-config/operations.ts';
import { readPublishState } from '../state/publish-state.ts';
import { declarationContext } from './declaration.ts';
import { registerPrivacyOperations } from './privacy/operations.ts';
import { privacyContext } from './privacy/privacy-context.ts';

const { cloud: server, control } = await startTestCloud();
const tokens = await control.signIn();

/** An app from the template, with the operations offered over the local cloud. */
async function makeApp(email: string | null = 'nina@example.com') {
  const session = await testSession({ cloudUrl: server.url });
  await session.setTokens(readTokens(tokens));
  const cloud = createCloudClient({ session, version: '1.0.0' });
  const { projects } = await makeProjects();
  const project = await projects.create('Tide', 'app', [], () => {});
  const registry = quietRegistry();
  const route = { baseURL: `${server.url}/api/llm/v1`, apiKey: tokens.access_token };
  const context = {
    handle: registry.registerHandler,
    projects,
    cloud,
    listingSaved() {},
    userEmail: () => email,
    draftModel: async () => createModel({ vendor: 'deepseek', ...route }),
    ...makeCloudApps({ cloud, session, projects, settings: new ProjectSettings(() => 'model') }),
  };
  registerPrivacyOperations(context);
  registerOneClickFixes(context);
  return { registry, projects, project, id: project.id, cloud, appStoreId: context.appStoreId };
}

const modelSays = (...texts: string[]) => control.model({ answers: texts.map((text) => ({ text })) });

test('a policy is drafted, put online and listed; a bad address changes nothing', async () => {
  const { registry, project, id, cloud, appStoreId } = await makeApp();
  const listed = async () =>
    (await cloud.releaseWorkflow(await appStoreId(id))).workflow.draft.listing.privacyUrl;
  const { text } = await registry.call(publish.publishPrivacyDraft, id);
  const url = await registry.call(publish.publishPrivacy, id, ' ', text);
  expect(await (await fetch(url)).text()).toContain('nina@example.com');
  await expect(registry.call(publish.publishPrivacy, id, 'http://a.id/p')).rejects.toMatchObject({
    code: 'pubb.privacy.invalid',
  });
  expect([await listed(), (await readPublishState(project)).privacyUrl]).toEqual([url, url]);
  expect(await registry.call(publish.publishPrivacy, id, 'https://a.id/p', text)).toBe('https://a.id/p');
  expect(await registry.call(publish.publishPrivacy, id)).toMatch(/\/privacy$/);
});

test('a policy needs a contact, and a second try when the first is too short or quotes a mask', async () => {
  const signedOut = await makeApp(null);
  await expect(signedOut.registry.call(publish.publishPrivacy, signedOut.id)).rejects.toMatchObject({
    code: 'pubb.privacy.needLogin',
  });
  const { registry, id } = await makeApp();
  const policy = 'a'.repeat(200);
  await modelSays('Short', `\`\`\`markdown\n${policy}\n\`\`\``, 'Short', `${policy} [secret:MAIL_KEY]`);
  expect((await registry.call(publish.publishPrivacyDraft, id)).text).toBe(policy);
  await expect(registry.call(publish.publishPrivacyDraft, id)).rejects.toMatchObject({
    code: 'pubb.privacy.empty',
  });
});

test("suggestions for App Privacy keep to Apple's words, one for each type of data", async () => {
  const { registry, id } = await makeApp();
  expect(await registry.call(publish.appPrivacySuggest, id)).toMatchObject([
    { category: 'PRODUCT_INTERACTION' },
  ]);
  const items = [
    { category: 'AUDIO', purposes: ['ANALYTICS', 'FUN'], note: ' Notes ' },
    { category: 'MOOD' },
    null,
    { category: 'NAME', linked: false },
    { category: 'AUDIO', linked: false, note: 'Calls' },
  ];
  await modelSays(' ', JSON.stringify({ items }));
  expect(await registry.call(publish.appPrivacySuggest, id)).toEqual([
    { category: 'AUDIO', purposes: ['ANALYTICS', 'APP_FUNCTIONALITY'], linked: true, note: 'Notes;Calls' },
    { category: 'NAME', purposes: ['APP_FUNCTIONALITY'], linked: false },
  ]);
});

test('App Privacy is also worked out for an app that has no board', async () => {
  const { registry, projects, project } = await makeApp();
  const imported = await projects.addNew('Reef', 'app', async ({ slug, dir }) => {
    await writeFiles(dir, { 'package.json': '{}' });
    return { ...project, id: slug, slug, dir, template: 'external' };
  });
  await modelSays(JSON.stringify({ items: [{ category: 'NAME' }] }));
  expect(await registry.call(publish.appPrivacySuggest, imported.id)).toMatchObject([{ category: 'NAME' }]);
});

test('a declaration is written for code that needs one', async () => {
  const { registry, project, id } = await makeApp();
  const draft = () => registry.call(publish.publishMediaDraft, id, 'contacts');
  expect(await draft()).toEqual({ text: '', notCore: true });
  await writeFiles(project.dir, { 'lib/friends.ts': 'getContactsAsync()' });
  expect(await draft()).toEqual({ text: expect.stringContaining('lib/friends.ts'), notCore: false });
  await modelSays(`"${'a'.repeat(2500)}"`, 'Short', 'Short');
  expect((await draft()).text).toBe('a'.repeat(2000));
  await expect(draft()).rejects.toMatchObject({ code: 'pubb.media.empty' });
});

test('one click edits an app that was made here, and no other', async () => {
  const { registry, projects, project, id } = await makeApp();
  await registry.call(publish.publishMediaBlock, id, ['READ_SMS']);
  await registry.call(publish.publishConfigFix, id, 'tabletOff');
  const source = { kind: 'publish', origin: 'repo', stack: 'expo', appRoot: '.', identifiers: {} } as const;
  await projects.changeSource(id, () => ({ ...source, targets: ['android'] }));
  await expect(registry.call(publish.publishMediaBlock, id)).rejects.toMatchObject({
    code: 'pubb.oneclick.notTova',
  });
  expect((await readAppJson(project.dir))?.expo).toMatchObject({
    android: { blockedPermissions: ['android.permission.READ_SMS'] },
    ios: { supportsTablet: false },
  });
});

test.skipIf(process.platform === 'win32')(
  'no secret leaves, not half of one, and nothing from outside',
  async () => {
    const outside = await writeFiles(await testFolder(), { 'diary.ts': 'photo upload of my diary' });
    const key = `sk-${'q1'.repeat(12)}`;
    const dir = await writeFiles(await testFolder(), {
      'a.ts': `upload(photo, "${key}")\nupload(photo, ${'.'.repeat(170)} "${key}")`,
    });
    for (const name of ['README.md', 'app.json', 'b.ts'])
      await symlink(join(outside, 'diary.ts'), join(dir, name));
    for (const sent of [await privacyContext(dir), await declarationContext(dir, '.', 'media')]) {
      expect(sent).toContain('# a.ts\nupload(photo, "[REDACTED]")');
      expect(sent).not.toMatch(/q1|diary/);
    }
  },
);
