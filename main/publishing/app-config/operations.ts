import { join } from 'node:path';
import { publish } from '../../../shared/bridge/areas/release/publish.ts';
import { asDeclarationKind, declarationContext, draftDeclaration } from '../drafts/declaration.ts';
import { PublishError } from '../errors.ts';
import type { PublishContext } from '../publish-context.ts';
import { resolvePublishTarget } from '../publish-target.ts';
import { blockAndroidPermissions, blockMediaPermissions, disableTabletSupport } from './config-fixes.ts';

/** The answers to a finding that take one click: drop a permission, explain it, or turn the iPad off. */
export function registerOneClickFixes({
  handle,
  projects,
  draftModel,
}: Pick<PublishContext, 'handle' | 'projects' | 'draftModel'>): void {
  /** Code that was brought in is changed by the agent, on a branch that goes back to its repository. */
  async function editOwnApp(projectId: string, edit: (dir: string) => Promise<boolean>): Promise<void> {
    const { project, source } = await resolvePublishTarget(projects, projectId);
    if (!source.tova) throw new PublishError('pubb.oneclick.notTova');
    if (!(await edit(join(project.dir, source.appRoot)))) throw new PublishError('pubb.media.noAppJson');
  }

  handle(publish.publishMediaBlock, (_page, asked) => {
    const { projectId, perms } = typeof asked === 'string' ? { projectId: asked, perms: undefined } : asked;
    return editOwnApp(projectId, (dir) =>
      Array.isArray(perms) ? blockAndroidPermissions(dir, perms.map(String)) : blockMediaPermissions(dir),
    );
  });
  handle(publish.publishConfigFix, (_page, { projectId, op }) =>
    editOwnApp(projectId, async (dir) => op === 'tabletOff' && disableTabletSupport(dir)),
  );
  handle(publish.publishMediaDraft, async (_page, asked) => {
    const { projectId, kind: named } =
      typeof asked === 'string' ? { projectId: asked, kind: undefined } : asked;
    const kind = asDeclarationKind(named);
    const { project, source } = await resolvePublishTarget(projects, projectId);
    const context = await declarationContext(project.dir, source.appRoot, kind);
    return draftDeclaration(await draftModel(project), { appName: project.name, context, kind });
  });
}
