import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { AgentTools, ProductHooks } from '../tools/options.ts';
import type { ExtraToolContext } from '../turn/session-options.ts';

/** The same hooks, told first which project calls them. */
type ForAnyProject<Hooks> = {
  [Name in keyof Hooks]?: NonNullable<Hooks[Name]> extends (...args: infer Given) => infer Answer
    ? (project: ProjectRecord, ...args: Given) => Answer
    : never;
};

/** What the chat asks of other rooms. Only tests may leave any out. */
export interface ChatHooks extends ForAnyProject<ProductHooks> {
  docTools?(project: ProjectRecord, context: ExtraToolContext): AgentTools | Promise<AgentTools>;
  /** Tools for the stores; none for a website. */
  storeTools?(project: ProjectRecord): Promise<AgentTools>;
  /** Pulls a linked repository; never fails. */
  beforeTurn?(project: ProjectRecord): Promise<void>;
  /** Takes the lock of a shared project, and answers the name to sign the message with there. Throws when stopped. */
  beginTurn?(
    project: ProjectRecord,
    log: (line: string) => void,
    stopped?: AbortSignal,
  ): Promise<string | undefined>;
  endTurn?(project: ProjectRecord): Promise<void>;
  /** Begins to push a linked repository after a turn. */
  autoPush?(project: ProjectRecord): void;
  /** For every change of a project: it is copied to the cloud soon, and the window reads anew what it shows of it. */
  schedule?(project: ProjectRecord): void;
}

export function hooksFor(project: ProjectRecord, hooks: ChatHooks): ProductHooks {
  const bound = <Given extends unknown[], Answer>(
    hook?: (project: ProjectRecord, ...args: Given) => Answer,
  ) => hook && ((...args: Given) => hook(project, ...args));
  return {
    onRename: bound(hooks.onRename),
    onLanguages: bound(hooks.onLanguages),
    onEnableDatabase: bound(hooks.onEnableDatabase),
    onReleaseStatus: bound(hooks.onReleaseStatus),
    onUpdateListing: bound(hooks.onUpdateListing),
    onBilling: bound(hooks.onBilling),
  };
}
