import type { Desktop } from '../../../../desktop/system.ts';
import type { ProjectManager } from '../../../projects/manager.ts';
import { appText } from '../../../settings/language.ts';
import type { Attention } from './auto-submit-watcher.ts';

export interface NotifierNeeds {
  projects: Pick<ProjectManager, 'get'>;
  desktop: Pick<Desktop, 'notify'>;
  showWindow(): void;
}

/** Tells through the operating system that a waiting submission needs the person. */
export function autoSubmitNotifier({ projects, desktop, showWindow }: NotifierNeeds): Attention {
  async function notify(...[projectId, kind, track]: Parameters<Attention>) {
    const name = (await projects.get(projectId).catch(() => undefined))?.name ?? '';
    const what = kind === 'failed' && track !== 'testflight' ? 'failedPlay' : kind;
    const [title, body] = [appText(`autoSubmit.${what}Title`, { name }), appText(`autoSubmit.${kind}Body`)];
    await desktop.notify({ title, body, onClick: showWindow });
  }
  return (...told) =>
    void notify(...told).catch((error: unknown) => console.warn('[stores] No notice was shown:', error));
}
