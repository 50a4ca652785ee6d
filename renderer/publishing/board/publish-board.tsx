import '../../ui/lists/lines.css';
import './board.css';
import { useRef } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { classes } from '../../ui/controls/classes.ts';
import { useT } from '../../ui/language/locale.ts';
import { Failure } from '../../ui/notices/failure.tsx';
import { type DisabledReason, useDisabledReason } from '../../ui/tooltip/use-disabled-reason.ts';
import { BoardBody } from './board-body.tsx';
import { BoardContext, type PublishBoardProps, type ShownBoard } from './board-context.ts';
import { hasMobileTarget } from './board-layout.ts';
import { BoardHead, isSyncing } from './head/board-head.tsx';
import { BoardLoader } from './head/board-loader.tsx';
import { useNoPreviewPane } from './head/pane-switch.tsx';
import { useBoardJump } from './state/use-board-jump.ts';
import { useShownBoard } from './state/use-shown-board.ts';

function whyDisabled(
  { state, extras, canAct, sharedFrom }: ShownBoard,
  chatBusy: boolean,
): DisabledReason | undefined {
  if (chatBusy) return 'busy.aiWorking';
  if (state.busy === 'build') return 'busy.building';
  if (!canAct) return state.busy || (state.fresh && extras.fresh) ? 'busy.working' : 'busy.loading';
  return sharedFrom ? 'store.viewOnlyNamed' : undefined;
}

/** The pane in which a product is built and released. Give it the project's id as its key. */
export function PublishBoard(props: PublishBoardProps) {
  const t = useT(publishMessages);
  const { state, actions, shown: known } = useShownBoard(props);
  // Half a board would name a wrong next step.
  const shown = known?.extras.loaded || state.err || state.busy || state.offline ? known : undefined;
  const scroller = useRef<HTMLDivElement>(null);
  const flashing = useBoardJump(props.jump, known, () =>
    scroller.current?.scrollTo({ top: 0, behavior: 'smooth' }),
  );
  const why = useDisabledReason(shown && whyDisabled(shown, props.chatBusy), props.sharedFrom);
  const noPreview = useNoPreviewPane(!props.switcher, known && !hasMobileTarget(known.board));
  return (
    <BoardContext value={shown}>
      <section
        data-why={why}
        className={classes('preview pubb', shown && isSyncing(shown) && 'pubb-syncing')}
        aria-label={t('pubb.pane.publish')}
      >
        <BoardHead
          name={props.project.name}
          first={props.chatToggle}
          last={props.switcher ?? noPreview.switcher}
        />
        {flashing && <i className="flash" />}
        {noPreview.open && <div className="pubb-scrolls">{noPreview.pane}</div>}
        <div ref={scroller} className="pubb-scrolls" hidden={noPreview.open}>
          {shown && <BoardBody />}
          {!shown && !state.err && <BoardLoader />}
          {!shown && state.err && (
            <div className="pubb-notices">
              <Failure error={state.err}>
                <LinkButton onClick={() => actions.refresh()}>{t('pubb.retryLoad')}</LinkButton>
              </Failure>
            </div>
          )}
        </div>
      </section>
    </BoardContext>
  );
}
