import { makeQueues } from '../../../common/queue.ts';
import { publish } from '../../../shared/bridge/publish.ts';
import type { PublishingParts } from '../board/parts.ts';
import { publishText } from '../errors.ts';
import { type PublishTarget, resolvePublishTarget } from '../publish-target.ts';
import { FixGuard } from './fix-guard.ts';
import { undoableTurnFiles, undoFixTurn } from './turn-undo.ts';

export function registerFixGuard(parts: PublishingParts): void {
  const { handle, projects, git, isBusy, hooks } = parts;
  const guard = new FixGuard(parts);
  const inTurn = makeQueues();
  /** One after another, so that a second click meets what the first has left. */
  const withTarget = <T>(projectId: string, work: (target: PublishTarget) => Promise<T>) =>
    inTurn(projectId, async () => work(await resolvePublishTarget(projects, projectId)));

  hooks.armGuard = ({ id }, item) =>
    withTarget(id, async ({ project, source }) => {
      if (!source.tova || !/^build-(ios|android)$/.test(item.id)) return '';
      await guard.arm(project, item);
      return `\n${publishText('pubf.buildGuard')}`;
    });

  handle(publish.publishFixGuard, (_page, projectId, resumed) =>
    withTarget(projectId, async ({ project, source }) => {
      if (!source.tova) return { violations: [] };
      return resumed ? guard.resumed(project) : guard.ended(project);
    }),
  );
  handle(publish.publishFixGuardUndo, (_page, id) => withTarget(id, ({ project }) => guard.undo(project)));
  handle(publish.publishFixGuardUndoTurn, (_page, id) =>
    withTarget(id, ({ project }) => guard.undoTurn(project)),
  );
  handle(publish.publishFixGuardDone, (_page, id) => withTarget(id, ({ project }) => guard.done(project)));

  handle(publish.publishTurnUndoable, (_page, { projectId, sha, turn }) =>
    withTarget(projectId, async ({ project }) =>
      isBusy(projectId) ? null : undoableTurnFiles(git, project.dir, sha, turn),
    ),
  );
  handle(publish.publishTurnUndo, (_page, { projectId, ...fix }) =>
    withTarget(projectId, ({ project }) => undoFixTurn(parts, project, fix)),
  );
}
