import { useEffect, useState } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { Mascot } from '../../../ui/boat/mascot.tsx';
import { readStored, writeStored } from '../../../ui/hooks/stored.ts';
import { useSecondTick } from '../../../ui/hooks/time/use-second-tick.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Bone } from '../../../ui/lists/skeleton.tsx';

const loadTimeKey = 'tova.boardLoad.ms';
const lines = [1, 2, 3, 4, 5] as const;

/** As long as the last time, in steps of five seconds. */
function expectedSeconds(): number {
  const stored = Number(readStored(loadTimeKey));
  return 5 * Math.ceil((stored >= 1000 && stored <= 120_000 ? stored : 10_000) / 5000);
}

/** Stands in for a board that was never seen on this computer. */
export function BoardLoader() {
  const t = useT(publishMessages);
  const [{ since, first, expected }] = useState(() => ({
    since: Date.now(),
    first: Math.floor(Math.random() * lines.length),
    expected: expectedSeconds(),
  }));
  useSecondTick();
  useEffect(
    () => () => {
      const shownMs = Date.now() - since;
      if (shownMs >= 1000) writeStored(loadTimeKey, String(shownMs));
    },
    [since],
  );
  const elapsed = Date.now() - since;
  const waited = Math.floor(elapsed / 1000);
  const line = lines[(first + Math.floor(elapsed / 2600)) % lines.length] ?? 1;
  return (
    <div className="pubb-loader" role="status" aria-busy aria-label={t('pubb.loadingBoard')}>
      <div>
        <Mascot size={84} working />
        <p>{t(`pubb.loading.${line}`)}</p>
        <small>
          {t(waited > expected ? 'pubb.loading.late' : 'pubb.loading.eta', { n: expected, waited })}
        </small>
      </div>
      {[1, 2, 3].map((row) => (
        <p key={row} className="line">
          <Bone shape="title" />
          <Bone shape="short" />
        </p>
      ))}
    </div>
  );
}
