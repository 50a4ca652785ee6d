import { projects } from '../../shared/bridge/areas/projects.ts';
import { AppError, projectNotFoundError } from '../operations/errors.ts';
import type { RegisterHandler } from '../operations/registry.ts';
import { claudeProjectContext, type FindProject } from './claude-context.ts';
import type { HandOff } from './hand-off.ts';

export interface TerminalParts {
  handle: RegisterHandler;
  handOff: HandOff;
  findProject: FindProject;
  isBusy(projectId: string): boolean;
}

export function registerClaudeCodeIpc({ handle, handOff, findProject, isBusy }: TerminalParts): void {
  handle(projects.claudeCodeAvail, () => handOff.claudeCodeAvailable());
  handle(projects.claudeCodeHasSession, async (_page, projectId) => {
    const record = await findProject(projectId);
    return record !== undefined && handOff.hasSession(record.dir);
  });
  handle(projects.claudeCodeOpen, async (_page, projectId, fresh, mode) => {
    const record = await findProject(projectId);
    if (!record) throw projectNotFoundError();
    // Two agents must not edit the same code at once.
    if (isBusy(projectId)) throw new AppError('claude.busy');
    await handOff.openClaudeInTerminal(record, await claudeProjectContext(record, findProject), {
      fresh,
      mode,
    });
  });
}
