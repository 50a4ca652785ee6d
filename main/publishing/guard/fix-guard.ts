import type {
  FixRequest,
  GuardReport,
  GuardViolation,
} from '../../../shared/records/publishing/publish-board.ts';
import { isTurnCommit } from '../../agent/chat/commit-message.ts';
import { isInternalCommit } from '../board/commit-counts.ts';
import { PublishError, refuseWhileBusy } from '../errors.ts';
import { readPublishState, recordBuildCommit } from '../state/publish-state.ts';
import { agentNotes } from './agent-notes.ts';
import { configFiles, readSnapshot, snapshotOf, writeChanges } from './config-snapshot.ts';
import { configViolations, standingViolations } from './config-violations.ts';
import {
  type FixGuardRecord,
  type GuardedProject,
  GuardRecords,
  type ProjectState,
  type TurnEnd,
} from './guard-records.ts';
import { restorePlan } from './restore-plan.ts';
import { reinstall, revertTurn, tellAgent, type UndoParts, wholeTurnFiles } from './turn-undo.ts';

const accountedFor = new Set([
  ...configFiles,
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
    const current = await this.#stateOf(project);
    const last = await this.#records.read(project).catch(() => null);
    const goesOn =
      last?.end &&
      (!item.buildId || item.buildId === last.item.buildId) &&
      standingViolations(last.snap, last.end.snap, current.snap).length > 0 &&
      !(await this.#userWentOn(project, last.end));
    const { head, snap } = goesOn ? last : current;
    await this.#records.save(project, { at: new Date().toISOString(), head, item, snap });
  }

  /** After a fix turn. */
  async ended(project: GuardedProject): Promise<GuardReport> {
    const record = await this.#records.read(project);
    if (!record) return { violations: [], missing: true };
    const commits = await this.#commitsAfter(project, record);
    const turns = commits.filter(isTurnCommit);
    const turn = turns.length === 1 && turns[0] === commits[0] ? (turns[0]?.sha ?? null) : null;
    return this.#settle(project, record, { ...(await this.#stateOf(project)), turn });
  }

  /** When the board opens, perhaps after a restart that came between the turn and its report. */
  async resumed(project: GuardedProject): Promise<GuardReport> {
    const record = this.#parts.isBusy(project.id) ? null : await this.#records.read(project);
    const end = record && (record.end ?? (await this.#endInHistory(project, record)));
    if (!end) return { violations: [] };
    if (await this.#userWentOn(project, end)) {
      await this.done(project);
      return { violations: [] };
    }
    if (!record.end) await this.#records.save(project, { ...record, end });
    const standing = standingViolations(record.snap, end.snap, await readSnapshot(project.dir));
    return standing.length > 0 ? this.#report(project, record, end, standing) : { violations: [] };
  }

  /** Puts back what was removed and keeps the rest of the turn. */
  async undo(project: GuardedProject): Promise<GuardReport> {
    const { dir } = project;
    const record = await this.#mustHave(project);
    const current = await this.#stateOf(project);
    const end = record.end ?? { ...current, turn: null };
    const standing = standingViolations(record.snap, end.snap, current.snap);
    if (standing.length > 0) {
      await writeChanges(dir, current.snap, restorePlan(record.snap, end.snap, current.snap));
      if (standing.some(({ kind }) => kind === 'dep')) await reinstall(this.#parts, dir);
      await this.#parts.git.commitAll(dir, 'guard: restore what the build fix removed');
      await tellAgent(dir, agentNotes.restored(standing));
    }
    return this.#settle(project, record, end);
  }

  async undoTurn(project: GuardedProject): Promise<GuardReport> {
    const { git } = this.#parts;
    const { dir } = project;
    const record = await this.#mustHave(project);
    const { end } = record;
    const files = await wholeTurnFiles(git, dir, end?.turn);
    const reverted =
      files && end?.turn && (await revertTurn(git, dir, end.turn, 'guard: undo the build fix turn'));
    if (!reverted) throw new PublishError('pubf.guardTurnMoved');
    if (files.includes('package.json')) {
      await reinstall(this.#parts, dir);
      await git.commitAll(dir, 'guard: reinstall after undoing the build fix turn');
    }
    await tellAgent(dir, agentNotes.buildFixUndone(files.length, configViolations(record.snap, end.snap)));
    if (record.item.buildId) await this.#sameAsBuild(project, record.item.buildId, reverted.sha);
    return this.#settle(project, record, { ...end, turn: null });
  }

  /** The person keeps what the turn did. */
  done(project: GuardedProject): Promise<void> {
    return this.#records.clear(project);
  }

  async #mustHave(project: GuardedProject): Promise<FixGuardRecord> {
    refuseWhileBusy(this.#parts, project.id);
    const record = await this.#records.read(project);
    if (!record) throw new PublishError('pubf.guardGone');
    return record;
  }

  /** The record stays for as long as something stands. */
  async #settle(project: GuardedProject, record: FixGuardRecord, end: TurnEnd): Promise<GuardReport> {
    const standing = standingViolations(record.snap, end.snap, await readSnapshot(project.dir));
    if (standing.length === 0) {
      await this.done(project);
      return { violations: [] };
    }
    await this.#records.save(project, { ...record, end });
    return this.#report(project, record, end, standing);
  }

  async #report(
    { dir }: GuardedProject,
    record: FixGuardRecord,
    end: TurnEnd,
    violations: GuardViolation[],
  ): Promise<GuardReport> {
    const changed = await this.#changedFiles(dir, record, end).catch(() => []);
    const turnFiles = await wholeTurnFiles(this.#parts.git, dir, end.turn);
    return {
      violations,
      otherFiles: changed.filter((file) => !accountedFor.has(file) && !file.startsWith('.velmora/')).length,
      pending: { item: record.item, at: record.at },
      ...(turnFiles && { turnFiles }),
    };
  }

  async #changedFiles(dir: string, { head }: ProjectState, end: TurnEnd): Promise<string[]> {
    const { git } = this.#parts;
    if (end.turn) return (await git.commitParentFiles(dir, end.turn))?.files ?? [];
    return head && end.head ? git.changedPathsBetween(dir, head, end.head) : [];
  }

  async #endInHistory(project: GuardedProject, record: FixGuardRecord): Promise<TurnEnd | null> {
    const first = (await this.#commitsAfter(project, record)).findLast(isTurnCommit);
    if (!first) return null;
    const texts = configFiles.map((name) => this.#parts.git.readFileAtCommit(project.dir, first.sha, name));
    return { head: first.sha, snap: snapshotOf(await Promise.all(texts)), turn: null };
  }

  /** When the code is again what was built, the board must count neither the turn nor its undoing as new. */
  async #sameAsBuild(project: GuardedProject, buildId: string, sha: string): Promise<void> {
    const { git } = this.#parts;
    const built = (await readPublishState(project)).commits[buildId];
    const differing = built && (await git.changedPathsBetween(project.dir, built.sha, sha).catch(() => null));
    if (differing?.length === 0) await recordBuildCommit(project, buildId, await git.lastCommit(project.dir));
  }

  async #userWentOn(project: GuardedProject, end: TurnEnd): Promise<boolean> {
    const commits = await this.#commitsAfter(project, end);
    return commits.some(({ message, parents }) => !isInternalCommit(message, parents.length));
  }

  async #commitsAfter({ dir }: GuardedProject, { head }: ProjectState) {
    return (head ? await this.#parts.git.commitsSince(dir, head) : null) ?? [];
  }

  async #stateOf({ dir }: GuardedProject): Promise<ProjectState> {
    return { head: await this.#parts.git.headOid(dir), snap: await readSnapshot(dir) };
  }
}
