import type { FixRequest, GuardReport } from '../../../shared/records/publishing/publish-board.ts';
import { isTurnCommit } from '../../agent/chat/commit-message.ts';
import { isInternalCommit } from '../board/commit-counts.ts';
import { PublishError, refuseWhileBusy } from '../errors.ts';
import { readPublishState, recordBuildCommit } from '../state/publish-state.ts';
import { agentNotes } from './agent-notes.ts';
import { configFiles, currentSnapshot, snapshotAt, writeChanges } from './config-snapshot.ts';
import { configViolations, standingViolations } from './config-violations.ts';
import { type FixGuardRecord, type GuardedProject, GuardRecords } from './guard-records.ts';
import { restorePlan } from './restore-plan.ts';
import { reinstall, revertTurn, tellAgent, type UndoParts, wholeTurnFiles } from './turn-undo.ts';

/** A fix whose turn has ended. */
type EndedFix = Required<FixGuardRecord>;

const accountedFor = new Set<string>([
  ...Object.values(configFiles),
  'pnpm-lock.yaml',
  'package-lock.json',
  'yarn.lock',
  'bun.lockb',
]);

/** Notices what the agent takes from an app to get its build through, and puts that back when asked. */
export class FixGuard {
  readonly #records = new GuardRecords();
  readonly #parts: UndoParts;

  constructor(parts: UndoParts) {
    this.#parts = parts;
  }

  /** Before a fix turn. A second try at the same build is still compared with the app before the first. */
  async arm(project: GuardedProject, item: FixRequest): Promise<void> {
    const { git } = this.#parts;
    const last = await this.#records.read(project).catch(() => null);
    const goesOn =
      last?.end &&
      (!item.buildId || item.buildId === last.item.buildId) &&
      standingViolations(...(await this.#states(project, { ...last, end: last.end }))).length > 0 &&
      !(await this.#userWentOn(project, last.end));
    // What the person has changed is none of the turn's doing.
    await git.saveOutsideEdits(project.dir);
    const head = goesOn ? last.head : await git.headOid(project.dir);
    if (head) await this.#records.save(project, { at: new Date().toISOString(), head, item });
  }

  /** After a fix turn. */
  async ended(project: GuardedProject): Promise<GuardReport> {
    const record = await this.#records.read(project);
    if (!record) return { violations: [], missing: true };
    return this.#report(project, {
      ...record,
      end: (await this.#parts.git.headOid(project.dir)) ?? record.head,
    });
  }

  /** When the board opens, perhaps after a restart that came between the turn and its report. */
  async resumed(project: GuardedProject): Promise<GuardReport> {
    const record = this.#parts.isBusy(project.id) ? null : await this.#records.read(project);
    const end = record?.end ?? (record && (await this.#turnsAfter(project, record.head)).at(-1));
    if (!record || !end) return { violations: [] };
    if (!(await this.#userWentOn(project, end))) return this.#report(project, { ...record, end });
    await this.done(project);
    return { violations: [] };
  }

  /** Puts back what was removed and keeps the rest of the turn. */
  async undo(project: GuardedProject): Promise<GuardReport> {
    const { dir } = project;
    const fix = await this.#mustHave(project);
    const states = await this.#states(project, fix);
    const standing = standingViolations(...states);
    if (standing.length > 0) {
      await writeChanges(dir, states[2], restorePlan(...states));
      if (standing.some(({ kind }) => kind === 'dep')) await reinstall(this.#parts, dir);
      await this.#parts.git.commitAll(dir, 'guard: restore what the build fix removed');
      await tellAgent(dir, agentNotes.restored(standing));
    }
    return this.#report(project, fix);
  }

  async undoTurn(project: GuardedProject): Promise<GuardReport> {
    const { git } = this.#parts;
    const { dir } = project;
    const fix = await this.#mustHave(project);
    const files = await this.#turnFiles(project, fix);
    const reverted = files && (await revertTurn(git, dir, fix.end, 'guard: undo the build fix turn'));
    if (!reverted) throw new PublishError('pubf.guardTurnMoved');
    if (files.includes('package.json')) {
      await reinstall(this.#parts, dir);
      await git.commitAll(dir, 'guard: reinstall after undoing the build fix turn');
    }
    const [before, after] = await this.#states(project, fix);
    await tellAgent(dir, agentNotes.buildFixUndone(files.length, configViolations(before, after)));
    if (fix.item.buildId) await this.#sameAsBuild(project, fix.item.buildId, reverted.sha);
    return this.#report(project, fix);
  }

  /** The person keeps what the turn did. */
  done(project: GuardedProject): Promise<void> {
    return this.#records.clear(project);
  }

  /** Only what was reported can be undone. */
  async #mustHave(project: GuardedProject): Promise<EndedFix> {
    refuseWhileBusy(this.#parts, project.id);
    const record = await this.#records.read(project);
    if (!record?.end) throw new PublishError('pubf.guardGone');
    return { ...record, end: record.end };
  }

  /** What the app was made of before the turn, after it, and now. */
  #states({ dir }: GuardedProject, { head, end }: EndedFix) {
    const { git } = this.#parts;
    return Promise.all([snapshotAt(git, dir, head), snapshotAt(git, dir, end), currentSnapshot(dir)]);
  }

  /** The record stays for as long as something stands. */
  async #report(project: GuardedProject, fix: EndedFix): Promise<GuardReport> {
    const violations = standingViolations(...(await this.#states(project, fix)));
    if (violations.length === 0) {
      await this.done(project);
      return { violations };
    }
    await this.#records.save(project, fix);
    const changed = await this.#parts.git.changedPathsBetween(project.dir, fix.head, fix.end).catch(() => []);
    const turnFiles = await this.#turnFiles(project, fix);
    return {
      violations,
      otherFiles: changed.filter((file) => !accountedFor.has(file) && !file.startsWith('.velmora/')).length,
      pending: { item: fix.item, at: fix.at },
      ...(turnFiles && { turnFiles }),
    };
  }

  /** Only a single turn can be undone as a whole. */
  async #turnFiles(project: GuardedProject, { head, end }: EndedFix): Promise<string[] | null> {
    const [turn, ...others] = await this.#turnsAfter(project, head);
    return turn === end && others.length === 0 ? wholeTurnFiles(this.#parts.git, project.dir, end) : null;
  }

  /** When the code is again what was built, the board must count neither the turn nor its undoing as new. */
  async #sameAsBuild(project: GuardedProject, buildId: string, sha: string): Promise<void> {
    const { git } = this.#parts;
    const built = (await readPublishState(project)).commits[buildId];
    const differing = built && (await git.changedPathsBetween(project.dir, built.sha, sha).catch(() => null));
    if (differing?.length === 0) await recordBuildCommit(project, buildId, await git.lastCommit(project.dir));
  }

  async #userWentOn({ dir }: GuardedProject, end: string): Promise<boolean> {
    const commits = (await this.#parts.git.commitsSince(dir, end)) ?? [];
    return commits.some(({ message, parents }) => !isInternalCommit(message, parents.length));
  }

  /** The newest first. */
  async #turnsAfter({ dir }: GuardedProject, sha: string): Promise<string[]> {
    const commits = (await this.#parts.git.commitsSince(dir, sha)) ?? [];
    return commits.filter(isTurnCommit).map((commit) => commit.sha);
  }
}
