import { join } from 'node:path';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import { publish } from '../../../shared/bridge/areas/release/publish.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { DoctorFinding } from '../../../shared/records/publishing/publish-board.ts';
import { readForeignFile } from '../../projects/stack/read-foreign-file.ts';
import type { PublishingParts } from '../board/parts.ts';
import { fixDependencies } from '../builds/preparing/fix-dependencies.ts';
import { PreflightError, preflightExport } from '../builds/preparing/preflight.ts';
import { refuseWhileBusy } from '../errors.ts';
import { agentNotes } from '../guard/agent-notes.ts';
import { tellAgent } from '../guard/turn-undo.ts';
import { resolvePublishTarget } from '../publish-target.ts';
import { readPublishState, writePublishState } from '../state/publish-state.ts';
import { easDrift } from './eas-drift.ts';

/** Looks after the configuration of apps that were made here. */
export function registerConfigDoctor(parts: PublishingParts): void {
  const { handle, projects, git, runPnpm, templateRoot } = parts;

  async function ownApp(projectId: string): Promise<ProjectRecord | null> {
    const { project, source } = await resolvePublishTarget(projects, projectId);
    return source.tova ? project : null;
  }

  const driftOf = async ({ dir }: ProjectRecord) =>
    easDrift(
      await readForeignFile(dir, 'eas.json'),
      await readForeignFile(templateRoot, 'mobile-expo', 'eas.json'),
    );

  async function findingsOf(project: ProjectRecord | null): Promise<DoctorFinding[]> {
    if (!project) return [];
    const [{ check, easDriftDismissed }, drift] = await Promise.all([
      readPublishState(project),
      driftOf(project),
    ]);
    const findings: DoctorFinding[] = [];
    if (
      check?.items.some(
        ({ id, status, waived }) => id === 'ios.loginServices' && status === 'fail' && !waived,
      )
    )
      findings.push({ kind: 'appleSignIn' });
    if (drift && drift.signature !== easDriftDismissed) findings.push({ kind: 'eas', keys: drift.keys });
    return findings;
  }

  handle(publish.publishDoctor, async (_page, projectId) =>
    findingsOf(await ownApp(projectId).catch(() => null)),
  );

  handle(publish.publishDoctorDismissEas, async (_page, projectId) => {
    const project = await ownApp(projectId);
    const drift = project && (await driftOf(project));
    if (drift)
      await writePublishState(project, (state) => ({ ...state, easDriftDismissed: drift.signature }));
    return findingsOf(project);
  });

  handle(publish.publishDoctorRestoreEas, async (_page, projectId) => {
    const project = await ownApp(projectId);
    if (!project) return [];
    refuseWhileBusy(parts, projectId);
    const drift = await driftOf(project);
    if (drift) {
      await replaceFile(join(project.dir, 'eas.json'), drift.restored);
      await git.commitAll(project.dir, 'guard: restore platform defaults in eas.json');
      await tellAgent(project.dir, agentNotes.defaultsRestored);
    }
    return findingsOf(project);
  });

  handle(publish.publishFixVerify, async (_page, { projectId, target }) => {
    const project = await ownApp(projectId);
    if (!project) return null;
    try {
      await fixDependencies(runPnpm, project.dir);
      await preflightExport(runPnpm, project.dir, target === 'ios' ? 'ios' : 'android');
    } catch (error) {
      if (error instanceof PreflightError) return { message: error.message, detail: error.detail };
      // The build that follows meets the same failure, and tells of it.
      console.warn("[publish] The fix can't be tried here:", error);
    }
    return null;
  });
}
