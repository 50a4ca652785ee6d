import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { storePlatforms } from '../../../shared/products/store-platforms.ts';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import { Button } from '../../common/controls/button.tsx';
import { usePolling } from '../../common/hooks/time/use-polling.ts';
import { useLoaded } from '../../common/hooks/use-loaded.ts';
import { useT } from '../../common/language/locale.ts';
import { readBoard } from '../board/state/read-board.ts';
import { boardCache } from '../caches/board-cache.ts';
import { usePublishExtras } from '../caches/use-publish-extras.ts';
import { stageLine } from '../rules/progress/os-texts.ts';
import { storeRowOf } from '../rules/progress/store-rows.ts';
import { playAccountLabel } from '../rules/store-account.ts';

/** For someone who is signed in: where each system stands, and the way to its board. */
export function StageRow({ projectId, onOpen }: { projectId: string; onOpen(os?: StorePlatform): void }) {
  const t = useT(publishMessages);
  const read = useLoaded(projectId, () => readBoard(projectId));
  usePolling(read.reload, 60_000);
  const known = boardCache.useKnown(projectId);
  const board = known?.value;
  const extras = usePublishExtras(projectId, true, known?.loadedAt === undefined ? undefined : board);
  const systems = storePlatforms.filter((os) => board?.source.targets.includes(os) || storeRowOf(board, os));
  if (!board || systems.length === 0) {
    return (
      <div className="pub-line">
        <p className="muted">
          {read.error || t(read.state === 'loading' ? 'pubb.stageRowLoading' : 'pubb.stageRowNone')}
        </p>
        <Button size="small" onClick={() => onOpen()}>
          {t('pubb.stageRowGo')}
        </Button>
      </div>
    );
  }
  const unbuilt = t(board.buildsUnavailable ? 'pubb.stageRowLoading' : 'pubb.stageRowNoneOs');
  const account = playAccountLabel(extras.creds);
  return (
    <ul className="pub-stack" aria-label={t('pubb.stageRowLabel')}>
      {systems.map((os) => (
        <li key={os} className="pub-line">
          <div>
            <p>{stageLine(board, extras, os, t) ?? `${t(`pubb.row.${os}`)} ${unbuilt}`}</p>
            {os === 'android' && account && <small className="muted">{account}</small>}
          </div>
          <Button
            size="small"
            look="soft"
            aria-label={`${t('pubb.stageRowOpen')} ${t(`pubb.row.${os}`)}`}
            onClick={() => onOpen(os)}
          >
            {t('pubb.stageRowOpen')}
          </Button>
        </li>
      ))}
    </ul>
  );
}
