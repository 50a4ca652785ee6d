import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { classes } from '../../../ui/controls/classes.ts';
import { Working } from '../../../ui/controls/tide.tsx';
import { ErrorText } from '../../../ui/errors/error-text.tsx';
import { useSecondTick } from '../../../ui/hooks/time/use-second-tick.ts';
import { minutesAndSeconds } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { useStore } from '../../../ui/store.ts';
import { liveStatusText } from '../../events/live-status-text.ts';
import { endpointLabelKey } from '../../products/endpoint-kind.ts';
import { type LiveTurn, liveTurn } from '../../state/live-turn.ts';
import { useSelectedEndpoint, useSelectedProduct } from '../../state/products.ts';
import { useProductRun } from '../../state/turns.ts';
import { Shots } from '../attached.tsx';
import { StreamedReply } from '../reply/reply-body.tsx';
import { sideClass } from './message-row.tsx';

/** The turn that is running. */
export function LiveBubble() {
  const t = useT(workspaceMessages);
  const live = useStore(liveTurn);
  const side = useWorkingSide();
  if (!live) return null;
  const label = side && t(endpointLabelKey(side));
  return (
    <article className={classes('msg assistant', sideClass(side))}>
      {label && (
        <header className="at-work">
          <span className="scope">{label}</span>
          {t('workspace.working', { endpoint: label })}
        </header>
      )}
      <LiveStatus live={live} />
      {live.text ? (
        <StreamedReply text={live.text} />
      ) : (
        live.reasoning && <p className="thought">{live.reasoning.slice(-300).trim()}</p>
      )}
      <Shots shots={live.shots} alt={t('chat.shotAlt')} />
      {live.error && (
        <div className="error" role="alert">
          <ErrorText text={live.error} />
        </div>
      )}
    </article>
  );
}

/** The endpoint that is being worked on, in a product that has several. */
function useWorkingSide() {
  const endpoints = useSelectedProduct()?.endpoints ?? [];
  const selected = useSelectedEndpoint();
  const workingId = useProductRun()?.workingEndpointId;
  return endpoints.length > 1 ? (endpoints.find(({ id }) => id === workingId) ?? selected) : undefined;
}

function LiveStatus({ live }: { live: LiveTurn }) {
  const t = useT(workspaceMessages);
  useSecondTick();
  const seconds = Math.max(0, Math.floor((Date.now() - live.startedAt) / 1000));
  const time = minutesAndSeconds(seconds);
  const detail = live.tools.findLast(({ state }) => state === 'pending')?.detail;
  return (
    <div className="live" data-hint="tools">
      <Working />
      <p>
        {/* only what is being done is read out, not every second */}
        <b role="status">{liveStatusText(live, t, Date.now())}</b>
        {detail && <span className="cut">{detail}</span>}
        <span>
          {t('live.elapsed', { time })}
          {live.tools.length > 0 && t('live.step', { n: live.tools.length })}
        </span>
      </p>
    </div>
  );
}
