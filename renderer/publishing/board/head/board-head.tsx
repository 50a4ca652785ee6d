import { type ReactNode, useContext, useEffect, useState } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { PublishSource } from '../../../../shared/records/product-code.ts';
import { Mascot } from '../../../ui/boat/mascot.tsx';
import { IconButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { AppIconChip } from '../../checkup/icon/app-icon-chip.tsx';
import { BoardContext, type ShownBoard } from '../board-context.ts';

interface HeadProps {
  name: string;
  first: ReactNode;
  last: ReactNode;
}

export const isSyncing = ({ state, extras }: ShownBoard): boolean =>
  !state.busy &&
  !state.readFailure &&
  !state.offline &&
  !extras.unreachable &&
  (!extras.fresh || state.autoChecking);

/** The product's name, and where its code comes from or what is being read. */
export function BoardHead({ name, first, last }: HeadProps) {
  const t = useT(publishMessages);
  // It stands there before there is a board.
  const shown = useContext(BoardContext);
  const source = shown?.board.source;
  const syncing = shown && isSyncing(shown);
  return (
    <header className="preview-head">
      {first}
      <div className="pubb-name">
        <b className="cut" title={source?.appRoot === '.' ? undefined : source?.appRoot}>
          {name}
        </b>
        {syncing ? (
          <Reading part={shown.extras.reading ?? (shown.state.autoChecking ? 'check' : 'board')} />
        ) : (
          source && <Origin source={source} />
        )}
      </div>
      {shown && source?.stack === 'expo' && !source.tova && (
        <AppIconChip
          readOnly
          projectId={shown.project.id}
          root={source.appRoot}
          refreshKey={shown.board.head?.sha}
        />
      )}
      {syncing && (
        <span title={t('pubb.syncingLatest')}>
          <Mascot size={30} working />
        </span>
      )}
      {shown && !syncing && (
        <IconButton
          icon="refresh"
          size="small"
          aria-label={t('pubb.refresh')}
          title={t('pubb.refreshTitle')}
          onClick={() => shown.actions.refresh()}
        />
      )}
      {last}
    </header>
  );
}

/** Names what it waits for once that has taken long. */
function Reading({ part }: { part: NonNullable<ShownBoard['extras']['reading']> | 'check' | 'board' }) {
  const t = useT(publishMessages);
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), 10_000);
    return () => clearTimeout(timer);
  }, []);
  return (
    <small className="cut" role="status">
      {t('pubb.syncShort')} {isLate && t(`pubb.reading.${part}`)}
    </small>
  );
}

function placeOf(source: PublishSource): string {
  if (source.origin === 'repo') return (source.url ?? '').replace(/^\w+:\/\/|\.git$/g, '');
  return source.origin === 'folder' ? source.folder : source.siteUrl;
}

function Origin({ source }: { source: PublishSource }) {
  const t = useT(publishMessages);
  return (
    <small className="cut" title={t(source.tova ? 'pubb.askHintTova' : 'pubb.askHint')}>
      {source.tova ? t('pubb.origin.tova') : `${t(`pubb.origin.${source.origin}`)} ${placeOf(source)}`}
    </small>
  );
}
