import { randomUUID } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import { startTestCloud } from '../../../dev/cloud/control/test-cloud.fixture.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { testFolder } from '../../account/session.fixture.ts';
import { ProjectSettings } from '../../projects/records/settings.ts';
import { signedInClient } from '../client.fixture.ts';
import { makeCloudApps } from './ensure-cloud-app.ts';

vi.spyOn(console, 'warn').mockImplementation(() => {});
const { cloud: running, control } = await startTestCloud();

const app = { name: 'Tide', slug: 'tide', kind: 'mobile', template: 'mobile-expo' } as const;

/** One person's project, on as many computers as are added. */
async function makeProduct() {
  const { access_token, user } = await control.signIn();
  const id = randomUUID();
  const cloud = signedInClient(running.url, access_token);
  const session = { state: () => ({ user, cloudUrl: running.url, llmRoute: 'cloud' as const }) };
  async function addComputer() {
    const project: ProjectRecord = { ...app, id, dir: await testFolder(), createdAt: '', updatedAt: '' };
    const settings = new ProjectSettings(() => 'model');
    const projects = { require: async () => ({ ...project }) };
    return { ...makeCloudApps({ cloud, session, projects, settings }), settings, project };
  }
  return { id, cloud, addComputer };
}

test('a project has one app, on whichever computer it was made', async () => {
  const { id, addComputer } = await makeProduct();
  const [home, work] = [await addComputer(), await addComputer()];
  expect(await work.cloudAppIdOf(id)).toBeNull();
  await expect(work.appStoreId(id)).rejects.toMatchObject({ code: 'cloud.notBound' });
  const { app } = (await home.ensureCloudApp(id, 'tide')).detail;
  expect(app).toMatchObject({ slug: 'tide', mode: 'app' });
  expect((await work.ensureCloudApp(id, 'tide', true)).detail.app.id).toBe(app.id);
  expect(await (await addComputer()).appStoreId(id)).toBe(app.id);
});

test('one that was deleted and made anew is found again, and hears of the repository and a name that a member has given', async () => {
  const { id, cloud, addComputer } = await makeProduct();
  const [home, work] = [await addComputer(), await addComputer()];
  home.project.git = { url: 'https://github.com/studio/tide', branch: 'main' };
  const first = await home.ensureCloudApp(id);
  expect((await work.cloudAppOf(id))?.app.id).toBe(first.detail.app.id);
  await cloud.deleteApp(first.detail.app.id);
  expect(await work.cloudAppIdOf(id)).toBe(first.detail.app.id);
  expect(await work.cloudAppOf(id)).toBeNull();
  expect(await work.cloudAppIdOf(id)).toBeNull();
  const { app } = (await home.ensureCloudApp(id)).detail;
  expect(app.git_repo).toBe('studio/tide');
  await work.settings.update(work.project, { untoldName: true });
  work.project.name = 'High tide';
  expect((await work.cloudAppOf(id))?.app).toMatchObject({ id: app.id, name: 'High tide' });
  expect((await cloud.getApp(app.id)).app.name).toBe('High tide');
});

test('none is made while nobody can tell whether there is one, nor for somebody else’s product', async () => {
  const { id, addComputer } = await makeProduct();
  const { project, settings, cloudAppIdOf, ensureCloudApp } = await addComputer();
  await control.answer({ method: 'GET', path: '/api/apps', status: 503 });
  await expect(ensureCloudApp(id)).rejects.toMatchObject({ status: 503 });
  await control.answer({ method: 'GET', path: '/api/apps', status: 503 });
  expect(await cloudAppIdOf(id)).toBeNull();
  await settings.update(project, { sharedFrom: 'Omar' });
  await expect(ensureCloudApp(id)).rejects.toMatchObject({ code: 'share.ownerFirst' });
  expect((await control.requests('/api/apps')).filter(({ method }) => method === 'POST')).toEqual([]);
});

test.each([
  ['the name that is still on its way', '陶土与潮汐', 'tide', true, 'taotuyuchaoxi'],
  ['the name, when its first app is made for a key', 'Clay & Tide', undefined, undefined, 'clay-tide'],
  ['what a person has typed', 'Clay & Tide', 'by-the-kiln', false, 'by-the-kiln'],
])('its address is %s', async (_what, name, slug, slugAuto, address) => {
  const { id, addComputer } = await makeProduct();
  const { project, settings, ensureCloudApp, whileNaming } = await addComputer();
  const asked = Promise.withResolvers<void>();
  const renaming = whileNaming([id], async () => {
    await asked.promise;
    project.name = name;
    await settings.update(project, { untoldName: true }); // it has no app yet
  });
  const made = ensureCloudApp(id, slug, slugAuto);
  asked.resolve();
  await renaming;
  expect(await made).toMatchObject({ project: { name }, detail: { app: { name, slug: address } } });
});
