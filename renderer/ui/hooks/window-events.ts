import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { FixRequest } from '../../../shared/records/publishing/publish-board.ts';

/** What screens that don't know each other tell the whole window, each with what it carries. */
export interface WindowEvents {
  /** A store's screen asks the board for a fix or a build. */
  'tova:publish-board-act': {
    projectId: string;
    act: { kind: 'fix'; req: FixRequest } | { kind: 'build'; target: StorePlatform };
  };
  /** The agent has dealt with an App Store rejection. */
  'tova:reject-fix-done': { projectId: string; changed: boolean };
  'tova:project-restored': ProjectRecord;
  /** The id of the project whose variables are wanted. */
  'tova:open-env': string;
  /** The id of the project whose way into a store has moved on. */
  'tova:release-changed': string;
  /** The id of the project whose rename dialog has closed. */
  'tova:renamed': string;
  /** The row that a project's publish board is to open. */
  'tova:publish-focus-open': { projectId: string; key: 'backend' | 'web' | 'store' | 'release' | 'settings' };
}

export function tellWindow<Name extends keyof WindowEvents>(name: Name, detail: WindowEvents[Name]): void {
  window.dispatchEvent(new CustomEvent(name, { detail }));
}

/** Answers how to stop listening. */
export function onWindowEvent<Name extends keyof WindowEvents>(
  name: Name,
  heard: (detail: WindowEvents[Name]) => void,
): () => void {
  const listener = (event: Event) => event instanceof CustomEvent && heard(event.detail);
  window.addEventListener(name, listener);
  return () => window.removeEventListener(name, listener);
}
