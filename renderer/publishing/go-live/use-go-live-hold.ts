import type { ProjectRecord } from '../../../shared/records/project.ts';
import { goLiveMessages } from '../../messages/go-live/go-live-messages.ts';
import { useT } from '../../ui/language/locale.ts';
import { useStore } from '../../ui/store.ts';
import { isWorking, turns } from '../../workspace/state/turns.ts';

/** Why a product can't go live now: what the agent has only half written would go out. */
export function useGoLiveHold(project: ProjectRecord): string | undefined {
  const t = useT(goLiveMessages);
  const working = useStore(turns, () => isWorking(project));
  return working ? t('golive.busy') : undefined;
}
