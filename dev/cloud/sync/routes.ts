/*
 * Moves project archives between a person's computers through the cloud. An upload is opened,
 * filled and then committed; the commit takes the file, checks revision and lock, updates the
 * record and removes whichever archive is no longer needed. Revisions catch uploads made from an
 * old base, while the lock lets people take turns beforehand. The records live in `Copies`, the
 * archives as files beside them, and the order of saving and deleting keeps the two in step.
 */
import { randomUUID } from 'node:crypto';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { User } from '../accounts/accounts.ts';
import type { Cloud } from '../cloud.ts';
import { type Call, Refusal, type Routes, type Said, textOf } from '../http/router.ts';
import { Copies, type Copy, type Version } from './copies.ts';
import { memberRoutes } from './members.ts';

/**
 * A turn lasts ten minutes unless it is renewed, so a computer that vanishes doesn't block the
 * others for good.
 */
const lockMs = 10 * 60_000;

/** Copies of projects that follow their people from computer to computer, and the lock by which they take turns. */
export function syncRoutes(cloud: Cloud): Routes {
  const { accounts, uploads } = cloud;
  const copies = new Copies(cloud);
  const fileOf = (archive: string) => join(cloud.folder, 'syncs', archive);
  // Opening and committing must build the same text, which ties an upload to one person and one
  // project.
  const holderOf = ({ params }: Call, user: User) => `sync ${user.id} ${params.projectId}`;

  // Editors get into an app through the project's copy. The owners must match as well, so a copy
  // can't open an app that belongs to somebody else.
  cloud.apps.admitEditors(({ owner, app }, user) =>
    copies
      .all()
      .some(
        (copy) => copy.owner === owner && copy.version.app_id === app.id && copy.editors.includes(user.id),
      ),
  );

  function refuseOthersLock(copy: Copy, user: User, device: string): void {
    const lock = copies.lockOf(copy);
    // The lock belongs to a person on one computer: the same person on a second computer is
    // refused too.
    if (!lock || (lock.user === user.id && lock.device === device)) return;
    const holder = { name: copies.person(lock.user).name, device: copies.deviceName(lock.device) };
    throw new Refusal(409, texts.locked, { code: 'sync_locked', data: { lock: holder } });
  }

  /** Without a wait between looking and storing: of two uploads on one base, only one is taken. */
  function store(user: User, archive: string, sent: Version): { copy: Copy; replaced?: string } {
    // For an editor this finds the shared copy, so the upload replaces the owner's version and
    // creates no copy of the editor's own.
    const known = copies.find(user, sent.project_id);
    // If the cloud holds revision 4, an upload based on 4 is stored as 5, and a second one based
    // on 4 is then refused. A new project has nothing to compare with, so its base is taken as
    // sent.
    if (known && known.version.rev !== sent.rev)
      throw new Refusal(409, texts.conflict, { code: 'sync_conflict' });
    // A version that came in between would cost the lock's holder their turn.
    if (known) refuseOthersLock(known, user, sent.device_id);
    // The app decides what editors may reach and where they publish, so only the owner names it, and only an own one.
    const mayName =
      (known?.owner ?? user.id) === user.id && cloud.apps.find(sent.app_id ?? '')?.owner === user.id;
    // Without that right the upload is still taken, but the app named before stays.
    const app_id = mayName ? sent.app_id : known?.version.app_id;
    const version = { ...sent, rev: sent.rev + 1, app_id };
    const copy = known ?? { owner: user.id, version, archive, editors: [], invites: [] };
    const replaced = known?.archive;
    copies.change((records) => {
      // Updates a known copy in place, so its editors, invitations and lock survive the new
      // version.
      Object.assign(copy, { version, archive });
      if (!known) records.copies.push(copy);
      // Removes the computer's old entry first, which leaves one per id, with the latest name.
      const others = records.devices.filter(({ id }) => id !== sent.device_id);
      records.devices = [...others, { id: sent.device_id, name: sent.device_name }];
    });
    return { copy, replaced };
  }

  async function commit(call: Call, user: User) {
    const archive = `${randomUUID()}.tar.gz`;
    const bytes = await uploads.take(holderOf(call, user), call.body.upload_id, fileOf(archive));
    // Names the archive that the `finally` block deletes. At first that is the new one, so a
    // refused upload leaves no file behind.
    let unused: string | undefined = archive;
    try {
      const { copy, replaced } = store(user, archive, versionOf(call, bytes, cloud.now()));
      const sync = copies.rowOf(copy, user);
      // From here until the save is through, neither archive may go: the records in memory already
      // name the new one, while the saved ones may still name the old.
      unused = undefined;
      await copies.saved();
      // The new version is saved, so the one it replaced can go. A first upload replaced nothing,
      // and no file is deleted.
      unused = replaced;
      return { sync };
    } finally {
      if (unused) await rm(fileOf(unused), { force: true });
    }
  }

  return {
    ...memberRoutes(cloud, copies),
    'GET /api/sync': accounts.signedIn((_call, user) => ({
      syncs: copies.ofUser(user).map((copy) => copies.rowOf(copy, user)),
    })),
    'GET /api/sync/:projectId': copies.reached(({ query }, copy, user) => ({
      sync: copies.rowOf(copy, user),
      url: query.has('meta') ? undefined : uploads.linkTo(fileOf(copy.archive)),
    })),
    'POST /api/sync/:projectId': accounts.signedIn((call, user) => {
      // Needs a sign-in and not an existing copy, since a project's first upload comes before
      // there is one.
      if (call.body.action === 'begin') return { upload: uploads.open(holderOf(call, user)) };
      if (call.body.action === 'commit') return commit(call, user);
      throw new Refusal(400, texts.incomplete);
    }),
    'DELETE /api/sync/:projectId': copies.reached(async (_call, copy, user) => {
      // An editor who deletes just leaves the project; the copy stays for the others.
      if (copy.owner !== user.id) return copies.dismiss(copy, user.id);
      copies.change((records) => {
        records.copies = records.copies.filter((other) => other !== copy);
      });
      // The record goes before the file. The other way round, a failed save could leave a record
      // whose archive is gone.
      await copies.saved();
      await rm(fileOf(copy.archive), { force: true });
    }),
    'POST /api/sync/:projectId/lock': copies.reached(({ body }, copy, user) => {
      const device = textOf(body.device_id);
      if (!device || (body.action !== 'acquire' && body.action !== 'release'))
        throw new Refusal(400, texts.incomplete);
      // Applies to releasing as well, so nobody can end another's turn. A lock that is free or
      // expired passes.
      refuseOthersLock(copy, user, device);
      copies.change(() => {
        // Acquiring again from the same computer sets a new end, ten minutes from now, which is
        // how a turn is extended.
        copy.lock =
          body.action === 'acquire' ? { user: user.id, device, until: cloud.now() + lockMs } : undefined;
      });
    }),
  };
}

/** Its `rev` is still the one that it stands on. */
function versionOf({ params: { projectId = '' }, body }: Call, bytes: number, now: number): Version {
  // The time comes from the cloud's clock and the size from the received file, not from what the
  // computer claims. A file count that isn't a number becomes 0.
  const version = {
    project_id: projectId,
    rev: Number(body.base_rev),
    device_id: textOf(body.device_id),
    device_name: textOf(body.device_name),
    updated_at: new Date(now).toISOString(),
    name: textOf(body.name),
    slug: textOf(body.slug),
    mode: textOf(body.mode),
    targets: Array.isArray(body.targets) ? body.targets.map(String) : [],
    app_id: textOf(body.app_id) || undefined,
    file_count: Number(body.file_count) || 0,
    bytes,
  };
  // A missing `base_rev` turns into NaN and fails the integer check. The project id may have 1 to
  // 64 letters, digits, underscores or hyphens. Slug and device name may be empty.
  const isWhole =
    /^[\w-]{1,64}$/.test(projectId) && Number.isSafeInteger(version.rev) && version.device_id && version.name;
  if (!isWhole || !['web', 'app', 'game'].includes(version.mode)) throw new Refusal(400, texts.incomplete);
  return version;
}

const texts = {
  conflict: {
    zh: '云端已经有更新的版本，请先拉取',
    en: 'The cloud holds a newer version. Pull it first',
    id: 'Cloud menyimpan versi yang lebih baru. Tarik dulu',
  },
  locked: {
    zh: '有人正在改这个项目',
    en: 'Somebody else is editing this project',
    id: 'Orang lain sedang mengubah proyek ini',
  },
  incomplete: {
    zh: '同步请求不完整',
    en: "The sync request isn't complete",
    id: 'Permintaan sinkronisasi tidak lengkap',
  },
} satisfies Record<string, Said>;
