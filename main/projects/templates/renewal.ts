import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { Git } from '../../git/git.ts';
import { messageOf } from '../../operations/errors.ts';
import type { ProjectPrograms, ProjectToolchain } from '../running/programs.ts';
import type { TakeLine } from '../running/run-logged.ts';
import { readPackageFile } from '../stack/web-project.ts';
import { copyTemplateFiles } from './shared-files.ts';

export interface RenewalParts {
  /** The folder with the templates. */
  templateRoot: string;
  toolchain: Pick<ProjectToolchain, 'prepare' | 'pnpmBin'>;
  git: Pick<Git, 'commitOwnChange'>;
  programs: Pick<ProjectPrograms, 'runNode'>;
}

/** Keeps up to date what came into a project with its template. Each change is saved as ours, after the user's own. */
export class TemplateRenewal {
  readonly #parts: RenewalParts;
  readonly #synced = new Set<string>();

  constructor(parts: RenewalParts) {
    this.#parts = parts;
  }

  /** Renews our own tools, once in each run. */
  async syncTemplateFiles({ id, dir, template, source }: ProjectRecord): Promise<void> {
    if (template === 'external' || source?.kind === 'publish' || this.#synced.has(id)) return;
    this.#synced.add(id);
    const { git, templateRoot } = this.#parts;
    try {
      await git.commitOwnChange(dir, 'tova: update shared tools', () =>
        copyTemplateFiles(template, dir, templateRoot),
      );
    } catch (error) {
      console.warn('[template] 同步模版文件失败', messageOf(error));
    }
  }

  /** Phones no longer open apps of Expo 57. A broken `package.json` is for the agent to mend. */
  async needsExpoUpgrade({ template, dir }: ProjectRecord): Promise<boolean> {
    if (template !== 'mobile-expo') return false;
    const expo = (await readPackageFile(dir))?.dependencies?.expo;
    return typeof expo === 'string' && /^[~^]?57\./.test(expo);
  }

  async upgradeExpo(record: ProjectRecord, onLog: TakeLine, signal?: AbortSignal): Promise<void> {
    if (!(await this.needsExpoUpgrade(record))) return;
    const { git, toolchain, templateRoot, programs } = this.#parts;
    const { dir } = record;
    await toolchain.prepare(onLog);
    await git.commitOwnChange(dir, 'tova: upgrade Expo', async () => {
      await copyTemplateFiles('mobile-expo', dir, templateRoot);
      const packageFile = join(dir, 'package.json');
      const before = await readFile(packageFile);
      try {
        await programs.runNode(dir, ['scripts/upgrade-expo.mjs', toolchain.pnpmBin], onLog, signal);
      } catch (error) {
        // With the new versions written down, an upgrade that was cut off would never be tried again.
        await replaceFile(packageFile, before);
        throw error;
      }
    });
  }
}
