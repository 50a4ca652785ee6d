import '../../ui/lists/lines.css';
import './board.css';
import { useRef } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { classes } from '../../ui/controls/classes.ts';
import { useT } from '../../ui/language/locale.ts';
import { Failure } from '../../ui/notices/failure.tsx';
import { type DisabledReason, useDisabledReason } from '../../ui/tooltip/use-disabled-reason.ts';
import { hasMobileTarget } from '../rules/builds/board-layout.ts';
import type { BoardContext, PublishBoardProps } from './board-context.ts';
import { BoardHead, isSyncing } from './head/board-head.tsx';
import { BoardLoader } from './head/board-loader.tsx';
import { BoardBody } from './layout/board-body.tsx';
import { useNoPreviewPane } from './side/pane-switch.tsx';
import { useBoard } from './state/use-board.ts';
import { useBoardJump } from './state/use-board-jump.ts';

function whyDisabled({ props, b, x, disabled }: BoardContext): DisabledReason | undefined {
  if (props.chatBusy) return 'busy.aiWorking';
  if (b.busy === 'build') return 'busy.building';
  if (disabled) return b.busy || (b.fresh && x.fresh) ? 'busy.working' : 'busy.loading';
  return props.sharedFrom ? 'store.viewOnlyNamed' : undefined;
}

/** The pane in which a product is built and released. Give it the project's id as its key. */
export function PublishBoard(props: PublishBoardProps) {
  const t = useT(publishMessages);
  const { b, c: context } = useBoard(props);
  // Half a board would name a wrong next step.
  const c = context?.x.loaded || b.err || b.busy || b.offline ? context : undefined;
  const scroller = useRef<HTMLDivElement>(null);
  const flashing = useBoardJump(props.jump, context, () =>
    scroller.current?.scrollTo({ top: 0, behavior: 'smooth' }),
  );
  const area = useDisabledReason(c && whyDisabled(c), props.sharedFrom);
  const noPreview = useNoPreviewPane(!props.switcher, b.board && !hasMobileTarget(b.board));
  return (
    <section
      ref={area}
      className={classes('preview pubb', c && isSyncing(c) && 'pubb-syncing')}
      aria-label={t('pubb.pane.publish')}
    >
      <BoardHead
        name={props.project.name}
        first={props.chatToggle}
        last={props.switcher ?? noPreview.switcher}
        c={c}
      />
      {flashing && <i className="flash" />}
      {noPreview.open && <div className="pubb-scrolls">{noPreview.pane}</div>}
      <div ref={scroller} className="pubb-scrolls" hidden={noPreview.open}>
        {c && <BoardBody c={c} />}
        {!c && !b.err && <BoardLoader />}
        {!c && b.err && (
          <div className="pubb-notices">
            <Failure error={b.err}>
              <LinkButton onClick={() => b.refresh()}>{t('pubb.retryLoad')}</LinkButton>
            </Failure>
          </div>
        )}
      </div>
    </section>
  );
}
