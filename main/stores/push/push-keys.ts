import { basename, join } from 'node:path';
import { makeQueue } from '../../../common/waiting/queue.ts';
import type { appStore } from '../../../shared/bridge/areas/release/app-store.ts';
import type { AnswerOf } from '../../../shared/bridge/contract.ts';
import type { PushKeyState, PushKeyValue } from '../../../shared/records/publishing/push-key.ts';
import type { PushKeyAnswer } from '../../cloud/endpoints/stores.ts';
import { messageOf } from '../../operations/errors.ts';
import { readForeignFile } from '../../projects/stack/read-foreign-file.ts';
import { resolvePublishTarget } from '../../publishing/publish-target.ts';
import { isAppleId, looksLikeP8 } from '../apple/sign-token.ts';
import { keyFileName, PushKeyStore, type StoredPushKey } from './key-store.ts';
import type { PushParts } from './parts.ts';
import { obtainPushKey } from './portal/obtain-push-key.ts';
import { envNamesFor, findApnsEnvPrefix, usesPush } from './push-usage.ts';
import { testApnsKey } from './test-apns-key.ts';

const asTyped = (teamId = '') => teamId.trim().toUpperCase();

/** All but the private text, which never goes to the window. */
function shown({ keyId, teamId, fileName, check, checkedAt, backend = null }: StoredPushKey) {
  return { keyId, teamId, fileName, check, checkedAt, backend };
}

/** Where each project's push key comes from, and what Apple says to it. */
export class PushKeys {
  readonly store: PushKeyStore;
  readonly #parts: PushParts;
  readonly #prefixes = new Map<string, string>();
  /** A team may have two keys only, and a second window would take the first one's download for its own. */
  readonly #atPortal = makeQueue();

  constructor(parts: PushParts) {
    this.#parts = parts;
    this.store = new PushKeyStore(parts.userData, parts.secrets);
  }

  async lookUp(projectId: string) {
    const { project, source } = await resolvePublishTarget(this.#parts.projects, projectId);
    return {
      dir: project.dir,
      appDir: join(project.dir, source.appRoot),
      /** It was made here. */
      platform: source.tova === true,
      bundleId: source.identifiers.iosBundleId || null,
    };
  }

  async state(projectId: string): Promise<PushKeyState> {
    const { dir, appDir, platform, bundleId } = await this.lookUp(projectId);
    const [sends, { keys, lastTeamId = null }] = await Promise.all([usesPush(appDir), this.store.load()]);
    const key = keys[projectId];
    // It takes a look at all of the code, so not before the app has anything to do with pushes.
    const prefix = sends || key ? await this.#prefixOf(dir) : null;
    return {
      uses: sends && (!platform || prefix !== null),
      bundleId,
      envNames: envNamesFor(prefix ?? ''),
      key: key ? shown(key) : null,
      lastTeamId,
      ...(this.store.unsaved && { unsaved: true }),
    };
  }

  async verify(projectId: string, typedTeam?: string): Promise<PushKeyState> {
    const { bundleId } = await this.lookUp(projectId);
    const stored = await this.store.keyOf(projectId);
    if (stored) {
      const teamId = [asTyped(typedTeam)].find(isAppleId) ?? stored.teamId;
      const check = bundleId ? await testApnsKey({ ...stored, teamId }, bundleId) : null;
      await this.store.note(projectId, stored, { teamId, check, checkedAt: new Date().toISOString() });
    }
    return this.state(projectId);
  }

  async pick(projectId: string, typedTeam: string): Promise<AnswerOf<typeof appStore.iosPushPick>> {
    await this.lookUp(projectId);
    const teamId = asTyped(typedTeam);
    if (!isAppleId(teamId)) return { error: 'badTeam' };
    const [path] = await this.#parts.dialogs.open({
      title: keyFileName('XXXXXXXXXX'),
      filters: [{ name: 'APNs key', extensions: ['p8'] }],
    });
    if (!path) return { state: await this.state(projectId) };
    const keyId = /^AuthKey_([A-Z0-9]{10})\.p8$/i.exec(basename(path))?.[1]?.toUpperCase();
    const p8 = await readForeignFile(path);
    if (!keyId || !looksLikeP8(p8)) return { error: 'badFile' };
    await this.store.savePushKey(projectId, { keyId, teamId, p8 }, basename(path));
    return { state: await this.verify(projectId) };
  }

  async fromCloud(projectId: string): Promise<AnswerOf<typeof appStore.iosPushAuto>> {
    await this.lookUp(projectId);
    const { status, key, error = null, teamId = null } = await this.#askCloud(projectId);
    if (status !== 'ready') return { status, error, teamId };
    if (!key) return { status: 'failed', error, teamId };
    await this.store.savePushKey(projectId, key);
    return { status, state: await this.verify(projectId) };
  }

  async fromPortal(projectId: string, teamId?: string): Promise<AnswerOf<typeof appStore.iosPushBrowser>> {
    await this.lookUp(projectId);
    const outcome = await this.#atPortal(async () => {
      const obtained = await obtainPushKey(this.#parts.sites, isAppleId(teamId) ? teamId : null, (keyId) =>
        this.#findP8(keyId),
      );
      if ('key' in obtained) await this.store.savePushKey(projectId, obtained.key);
      return obtained;
    });
    if ('canceled' in outcome) return { status: 'canceled' };
    if ('error' in outcome) return { status: 'failed', error: outcome.error };
    await this.#askCloud(projectId, { key_id: outcome.key.keyId, p8: outcome.key.p8 }).catch(
      (error: unknown) => console.warn('[push] The cloud has not taken the key:', messageOf(error)),
    );
    return { status: 'ready', state: await this.verify(projectId) };
  }

  async remove(projectId: string): Promise<PushKeyState> {
    await this.lookUp(projectId);
    await this.store.remove(projectId);
    return this.state(projectId);
  }

  async copy(projectId: string, what: PushKeyValue): Promise<boolean> {
    const { bundleId } = await this.lookUp(projectId);
    const ofKey = what === 'p8' || what === 'keyId' || what === 'teamId';
    const value = ofKey ? (await this.store.keyOf(projectId))?.[what] : bundleId;
    if (value) await this.#parts.clipboard.writeText(value);
    return Boolean(value);
  }

  /** Looked for again until there is one: the agent may write the backend's part last. */
  async #prefixOf(dir: string): Promise<string | null> {
    const known = this.#prefixes.get(dir);
    if (known !== undefined) return known;
    const prefix = await findApnsEnvPrefix(dir);
    if (prefix !== null) this.#prefixes.set(dir, prefix);
    return prefix;
  }

  /** Of any project, or as the person once downloaded it. */
  async #findP8(keyId: string): Promise<string | undefined> {
    const text =
      (await this.store.privateTextOf(keyId)) ??
      (await readForeignFile(this.#parts.downloads, keyFileName(keyId)));
    return looksLikeP8(text) ? text : undefined;
  }

  async #askCloud(projectId: string, key?: { key_id: string; p8: string }): Promise<PushKeyAnswer> {
    const { cloud, ensureCloudApp } = this.#parts;
    const { app } = (await ensureCloudApp(projectId)).detail;
    return cloud.pushKey(app.id, key);
  }
}
