import './inspiration-panel.css';
import { useEffect, useRef } from 'react';
import type { InspirationResult } from '../../../shared/bridge/areas/cloud.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { inspireMessages } from '../../messages/inspire/inspire-messages.ts';
import { Button, IconButton } from '../../ui/controls/button.tsx';
import { SpinnerLine } from '../../ui/controls/tide.tsx';
import { ErrorText } from '../../ui/errors/error-text.tsx';
import { Icon } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { EscapeCloser } from '../../ui/modal/escape-closer.tsx';
import type { InspirationState } from './inspiration.ts';
import { KeywordSearch } from './keyword-search.tsx';
import { ReferenceCard } from './reference-card.tsx';

export interface InspirationPanelProps {
  state: Exclude<InspirationState, { status: 'idle' }>;
  /** The host is working: nothing can be started. */
  busy?: boolean;
  /** Nobody is signed in, so that is the way on after a failure. */
  needLogin: boolean;
  onToggle: (name: string) => void;
  onUse: () => void;
  onSkip: () => void;
  onClose: () => void;
  onLogin: () => void;
  onResearch: (keyword: string) => void;
}

/** Similar products, to tick those that the agent should learn from. */
export function InspirationPanel(props: InspirationPanelProps) {
  const { state, busy, needLogin, onToggle, onUse, onSkip, onClose, onLogin, onResearch } = props;
  const t = useT(inspireMessages);
  const panel = useRef<HTMLElement>(null);
  useEffect(() => {
    if (state.status !== 'loading') panel.current?.scrollIntoView({ block: 'nearest' });
  }, [state.status]);

  const skip = (
    <Button look="ghost" disabled={busy} onClick={onSkip}>
      {t('inspire.skip')}
    </Button>
  );
  return (
    <section ref={panel} className="inspire" aria-label={t('inspire.title')}>
      <EscapeCloser onClose={onClose} />
      <header className="inspire-head">
        <p role="status">
          <b>{t('inspire.title')}</b>
          {state.status === 'done' && <Summary result={state.result} />}
        </p>
        <IconButton icon="x" size="small" title={t('inspire.collapse')} onClick={onClose} />
        {state.status === 'done' && (
          <KeywordSearch
            seed={state.result.category_label}
            queries={state.result.queries}
            busy={busy}
            onResearch={onResearch}
          />
        )}
      </header>
      {state.status === 'loading' && (
        <div className="inspire-loading">
          <SpinnerLine>{t('inspire.loading', { idea: shortened(state.idea) })}</SpinnerLine>
        </div>
      )}
      {state.status === 'error' && (
        <div className="inspire-failure">
          <Icon name="alert" />
          <div className="error" role="alert">
            <ErrorText text={state.message} />
          </div>
          {needLogin ? <Button onClick={onLogin}>{t('inspire.login')}</Button> : skip}
        </div>
      )}
      {state.status === 'done' && (
        <>
          <div className="inspire-cards">
            {state.result.cards.map((card) => (
              <ReferenceCard
                key={card.name}
                card={card}
                on={state.selected.includes(card.name)}
                onToggle={() => onToggle(card.name)}
              />
            ))}
          </div>
          <footer className="inspire-foot">
            <small>{t(state.result.cards.length > 0 ? 'inspire.footHint' : 'inspire.none')}</small>
            <div>
              {skip}
              <Button look="primary" disabled={busy || state.selected.length === 0} onClick={onUse}>
                {t('inspire.useSelected', { n: state.selected.length })}
              </Button>
            </div>
          </footer>
        </>
      )}
    </section>
  );
}

function Summary({ result: { cards, cached } }: { result: InspirationResult }) {
  const t = useT(inspireMessages);
  const parts = [
    t('inspire.count', { n: cards.length }),
    cards[0]?.regions && t('inspire.byStoreRank'),
    cached && t('inspire.cached'),
  ];
  return <small>{parts.filter(Boolean).join(' · ')}</small>;
}

function shortened(idea: string): string {
  const beginning = cutText(idea, 30);
  return beginning === idea ? idea : `${beginning.trimEnd()}…`;
}
