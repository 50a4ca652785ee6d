import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { pathExists } from '../../../common/files/walk-files.ts';
import { errorCode } from '../../../common/files/writing/replace-file.ts';
import { isRunning } from '../../../common/processes/is-running.ts';
import type { ToSystemTrash } from '../trash.ts';

/** Remembers on disk which projects are only being made, so that the next start can clear what a crash left of them. */
export class HalfMadeProjects {
  readonly #root: string;
  readonly #notes: string;
  readonly #toSystemTrash: ToSystemTrash;

  constructor(root: string, toSystemTrash: ToSystemTrash) {
    this.#root = root;
    this.#toSystemTrash = toSystemTrash;
    this.#notes = join(root, '.making');
  }

  /** False when one of that name is being made already. */
  async add(slug: string): Promise<boolean> {
    await mkdir(this.#notes, { recursive: true });
    try {
      await writeFile(join(this.#notes, slug), String(process.pid), { flag: 'wx' });
      return true;
    } catch (error) {
      if (errorCode(error) === 'EEXIST') return false;
      throw error;
    }
  }

  has(dir: string): Promise<boolean> {
    return pathExists(join(this.#notes, basename(dir)));
  }

  /** The project stands, or its folder is gone. A note too many does no harm. */
  async done(slug: string): Promise<void> {
    await rm(join(this.#notes, slug), { force: true }).catch((error: unknown) => {
      console.warn(`[projects] ${slug} stays noted as half made:`, error);
    });
  }

  /**
   * Removes the folders that nobody works on any more. Answers how many. They go to the system's trash: a damaged
   * list of projects could make a finished one look half made.
   */
  async clear(isFinished: (dir: string) => boolean): Promise<number> {
    let cleared = 0;
    for (const slug of await this.#noted()) {
      const maker = Number(await readFile(join(this.#notes, slug), 'utf8'));
      if (maker && maker !== process.pid && isRunning(maker)) continue;
      const dir = join(this.#root, slug);
      if (!isFinished(dir) && (await pathExists(dir))) {
        await this.#toSystemTrash(dir);
        cleared++;
      }
      await this.done(slug);
    }
    return cleared;
  }

  async #noted(): Promise<string[]> {
    try {
      return await readdir(this.#notes);
    } catch (error) {
      if (errorCode(error) === 'ENOENT') return [];
      throw error;
    }
  }
}
