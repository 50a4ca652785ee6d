/*
 * Holds the cloud's record of synced projects: the newest version, its archive's name, the people
 * on it and the lock. Lookups hand out the very objects in the records, so callers edit them
 * inside `change` and wait for `saved` where a later step relies on the write. A lookup is made
 * for a person, since the same project id can belong to several owners. The row builders add
 * names, roles and the live lock for the client.
 */
import type { User } from '../accounts/accounts.ts';
import { avatarPath } from '../accounts/profile.ts';
import type { Cloud } from '../cloud.ts';
import { type Call, type Handler, notFound } from '../http/router.ts';
import type { Shape } from '../http/shape.ts';
import type { Kept } from '../kept.ts';

/** What a computer says about the version it uploads. */
export interface Version {
  project_id: string;
  /**
   * On an incoming upload this is the revision it was based on; storing it raises the number by
   * one.
   */
  rev: number;
  device_id: string;
  device_name: string;
  updated_at: string;
  name: string;
  slug: string;
  mode: string;
  targets: string[];
  app_id?: string;
  file_count: number;
  bytes: number;
}

/** The newest version of one person's project, and who else works on it. */
export interface Copy {
  owner: string;
  version: Version;
  /** The archive's name in the cloud's folder. */
  archive: string;
  /**
   * Ids of the people besides the owner. The owner isn't listed here, which is why counts add one.
   */
  editors: string[];
  /**
   * Addresses and not user ids, so somebody without an account can be invited.
   */
  invites: { id: string; email: string }[];
  /**
   * `until` is in milliseconds. A lock past it may still be stored, so read it through `lockOf`.
   */
  lock?: { user: string; device: string; until: number };
}

interface Records {
  copies: Copy[];
  /** The names of computers, as far as they have uploaded anything. */
  devices: { id: string; name: string }[];
}

/**
 * The keys with a question mark may be absent. Several fields of a version aren't listed.
 */
const shape: Shape = {
  copies: [
    {
      owner: 'string',
      version: { project_id: 'string', rev: 'number', name: 'string' },
      archive: 'string',
      editors: ['string'],
      invites: [{ id: 'string', email: 'string' }],
      'lock?': { user: 'string', device: 'string', until: 'number' },
    },
  ],
  devices: [{ id: 'string', name: 'string' }],
};

export class Copies {
  readonly #cloud: Cloud;
  readonly #kept: Kept<Records>;

  constructor(cloud: Cloud) {
    this.#cloud = cloud;
    this.#kept = cloud.keep<Records>('syncs', { copies: [], devices: [] }, shape);
  }

  all(): Copy[] {
    return this.#kept.value.copies;
  }

  /** A project that is shared with somebody hides an own copy of it. */
  find(user: User, projectId: string): Copy | undefined {
    const ofProject = this.all().filter(({ version }) => version.project_id === projectId);
    return (
      ofProject.find(({ editors }) => editors.includes(user.id)) ??
      ofProject.find(({ owner }) => owner === user.id)
    );
  }

  ofUser(user: User): Copy[] {
    // Comparing with `find` drops strangers' projects and leaves one row where a person has both
    // an own and a shared copy. The filter makes a new array, so sorting doesn't reorder the
    // records. The times are ISO texts, which sort by date.
    return this.all()
      .filter((copy) => copy === this.find(user, copy.version.project_id))
      .sort((a, b) => b.version.updated_at.localeCompare(a.version.updated_at));
  }

  /** Wraps a handler of `/api/sync/:projectId/…`: only the project's people reach it. */
  reached = (handler: (call: Call, copy: Copy, user: User) => unknown): Handler =>
    this.#cloud.accounts.signedIn((call, user) => {
      const copy = this.find(user, call.params.projectId ?? '');
      // An outsider gets the same answer as somebody asking for a project that doesn't exist.
      if (!copy) throw notFound();
      return handler(call, copy, user);
    });

  change(edit: (records: Records) => unknown): void {
    this.#kept.change(edit);
  }

  saved(): Promise<void> {
    return this.#kept.saved();
  }

  /**
   * Also frees the person's lock, or the others would have to wait for it to run out.
   */
  dismiss(copy: Copy, userId: string): void {
    this.change(() => {
      copy.editors = copy.editors.filter((id) => id !== userId);
      if (copy.lock?.user === userId) copy.lock = undefined;
    });
  }

  lockOf({ lock }: Copy): Copy['lock'] {
    // An expired lock counts as none, so nothing has to clear it. At exactly `until` it is already
    // over.
    return lock && lock.until > this.#cloud.now() ? lock : undefined;
  }

  deviceName(deviceId: string): string {
    return this.#kept.value.devices.find(({ id }) => id === deviceId)?.name ?? '';
  }

  person(userId: string) {
    const user = this.#cloud.accounts.find(userId);
    const email = user?.email ?? '';
    const name = user?.nickname || email.replace(/@.*/, '');
    return {
      user_id: userId,
      name,
      email,
      avatar_url: user ? this.#cloud.address + avatarPath(user) : undefined,
    };
  }

  /** The copy as one of its people is told of it. */
  rowOf(copy: Copy, user: User) {
    const owner = this.person(copy.owner);
    const lock = this.lockOf(copy);
    // The lock carries the computer's id, which lets a client recognize its own. An owner with two
    // editors makes a `member_count` of 3.
    return {
      ...copy.version,
      role: roleIn(copy, user.id),
      owner_name: owner.name,
      owner_avatar: owner.avatar_url,
      member_count: 1 + copy.editors.length,
      invite_count: copy.invites.length,
      lock: lock && {
        name: this.person(lock.user).name,
        user_id: lock.user,
        device: lock.device,
        expires_at: new Date(lock.until).toISOString(),
      },
    };
  }
}

/**
 * Anybody who isn't the owner comes out as an editor, so ask this just about people already known
 * to be on the project.
 */
export const roleIn = (copy: Copy, userId: string) => (copy.owner === userId ? 'owner' : 'editor');
