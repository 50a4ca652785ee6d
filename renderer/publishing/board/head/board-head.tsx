import { type ReactNode, useEffect, useState } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { PublishSource } from '../../../../shared/records/product-code.ts';
import { Mascot } from '../../../ui/boat/mascot.tsx';
import { IconButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { AppIconChip } from '../../checkup/icon/app-icon-chip.tsx';
import type { BoardContext } from '../board-context.ts';

interface HeadProps {
  name: string;
  first: ReactNode;
  last: ReactNode;
  /** Missing until there is a board. */
  c?: BoardContext;
}

export const isSyncing = ({ b, x }: BoardContext): boolean =>
  !b.busy && !b.readFailure && !b.offline && !x.unreachable && (!x.fresh || b.autoChecking);

/** The product's name, and where its code comes from or what is being read. */
export function BoardHead({ name, first, last, c }: HeadProps) {
  const t = useT(publishMessages);
  const source = c?.board.source;
  const syncing = c && isSyncing(c);
  return (
    <header className="preview-head">
      {first}
      <div className="pubb-name">
        <b className="cut" title={source?.appRoot === '.' ? undefined : source?.appRoot}>
          {name}
        </b>
        {syncing ? (
          <Reading part={c.x.reading ?? (c.b.autoChecking ? 'check' : 'board')} />
        ) : (
          source && <Origin source={source} />
        )}
      </div>
      {c && source?.stack === 'expo' && !source.tova && (
        <AppIconChip
          readOnly
          projectId={c.props.project.id}
          root={source.appRoot}
          refreshKey={c.board.head?.sha}
        />
      )}
      {syncing && (
        <span title={t('pubb.syncingLatest')}>
          <Mascot size={30} working />
        </span>
      )}
      {c && !syncing && (
        <IconButton
          icon="refresh"
          size="small"
          aria-label={t('pubb.refresh')}
          title={t('pubb.refreshTitle')}
          onClick={() => c.b.refresh()}
        />
      )}
      {last}
    </header>
  );
}

/** Names what it waits for once that has taken long. */
function Reading({ part }: { part: NonNullable<BoardContext['x']['reading']> | 'check' | 'board' }) {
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
