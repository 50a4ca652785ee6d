import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { BusyKind } from '../../../release/progress/running-work.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Says } from '../../../ui/signs/sign.tsx';

function busyKey(busy: BusyKind) {
  if (busy === 'build') return 'pubb.building';
  if (busy === 'check') return 'pubb.checking';
  if (busy === 'submit') return 'pubb.submitting';
  if (busy === 'sync') return 'pubb.syncing';
  return 'pubb.fixing';
}

export function BoardBusyBanner({ busy }: { busy: BusyKind }) {
  const t = useT(publishMessages);
  return (
    <div role="status">
      <Says sign="working" title={t(busyKey(busy))} note={busy === 'build' && t('pubb.buildingHint')} />
    </div>
  );
}
