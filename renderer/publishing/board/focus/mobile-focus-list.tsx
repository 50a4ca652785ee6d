import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { type FocusRowKey, usePublishFocusOpen } from '../../../release/board/publish-focus.ts';
import { isUpdateDue } from '../../../release/progress/os-status.ts';
import { readyBuildOf } from '../../../release/progress/store-rows.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { BackendCard } from '../../go-live/backend-card.tsx';
import { boatStage } from '../../rules/focus/boat-stage.ts';
import { isOwnersAct } from '../../rules/focus/focus-card-spec.ts';
import { chooseFocus, hasReachedAppStore } from '../../rules/focus/focus-input.ts';
import { type FocusRow, focusRows } from '../../rules/focus/focus-rows.ts';
import type { BoardContext, BoardSlots } from '../board-context.ts';
import { AddTargetCard } from '../steps/add-target-card.tsx';
import { OsTabs } from '../steps/os-tabs.tsx';
import { FocusCard, FocusCardLoading } from './focus-card.tsx';
import { FocusRowItem } from './focus-row-item.tsx';
import { useFocusSide } from './use-focus-side.ts';
import { useOpenRow } from './use-open-row.ts';

interface MobileFocusListProps extends BoardSlots {
  c: BoardContext;
}

/** The board of an app: for the chosen system, what to do now and how each part stands. */
export function MobileFocusList({ c, flow, webFlow, settings, release, fixTop }: MobileFocusListProps) {
  const t = useT(publishMessages);
  const releaseText = useT(releaseMessages);
  const { board, b, x, platform, adding, disabled, releaseDisabled } = c;
  const projectId = c.props.project.id;
  const { openKey, openItem, open, toggle } = useOpenRow<FocusRowKey>(platform.value);
  usePublishFocusOpen(projectId, open);
  const { input, card, run, submit, failure } = useFocusSide(c, open);

  const isAtWork = input.building || input.fixing;
  // Where nothing newer can be had, what was known last stays in sight.
  const loading = !x.fresh && !isAtWork && !(b.offline || b.err || x.unreachable);
  const checking = b.autoChecking && !loading && !input.building;
  const boat = boatStage(input);
  const shown = (row: FocusRow): FocusRow => {
    if (loading) return { ...row, sign: 'working', sum: t('focus.rowLoading') };
    return checking && row.key === 'settings'
      ? { ...row, sign: 'working', sum: t('focus.rowChecking') }
      : row;
  };
  const rows = focusRows(board, x, input, t, (stage) => releaseText(`as.stage.${stage}`, { step: '' }));
  const backend = <BackendCard project={c.props.project} refreshKey={board} disabled={disabled} />;
  const bodies = {
    backend,
    web: webFlow,
    store: flow,
    // While a new build is under way, the listing of an earlier one stays open.
    release: (hasReachedAppStore(input) || input.release?.build) && release,
    settings,
  };
  // With newer code the open row has this button itself.
  const offersBuild =
    !loading && !isAtWork && readyBuildOf(board, input.os) && !(openKey === 'store' && input.codeAhead > 0);
  const buildNew = offersBuild && (
    <Button size="small" disabled={releaseDisabled} onClick={() => run('build')}>
      {t('pubb.buildNew')}
    </Button>
  );
  // A row with a form of its own takes the place of "Now", but only the card sends an error to those who can help.
  const onlyInCard = isUpdateDue(input) || card?.report !== undefined;
  const isToldInRow = openKey !== undefined && openKey === chooseFocus(input) && !onlyInCard;
  const now = loading ? (
    <FocusCardLoading boat={boat} />
  ) : (
    card &&
    !isToldInRow && (
      <FocusCard
        now={card}
        {...{ boat, run, checking }}
        disabled={card.primary && isOwnersAct(card.primary.act) ? releaseDisabled : disabled}
        submitting={submit.busy}
        failure={failure}
      />
    )
  );

  return (
    <>
      {submit.confirmUI}
      <OsTabs
        {...{ board, x, adding, loading }}
        value={platform.value}
        local={b}
        iosRejected={input.release?.stage === 'rejected'}
        onPick={(os, isMissing) => {
          c.setAdding(isMissing);
          if (!isMissing) platform.set(os);
        }}
      />
      {adding ? (
        <AddTargetCard
          projectId={projectId}
          src={board.source}
          onDone={async (os) => {
            await b.load();
            c.setAdding(false);
            platform.set(os);
          }}
        />
      ) : (
        <>
          {fixTop || now}
          <ul className="focus-rows">
            {rows.map((row) => (
              <FocusRowItem
                key={row.key}
                ref={row.key === openKey ? openItem : undefined}
                row={shown(row)}
                open={row.key === openKey}
                onToggle={() => toggle(row.key)}
                action={row.key === 'store' && buildNew}
              >
                {bodies[row.key]}
              </FocusRowItem>
            ))}
          </ul>
        </>
      )}
    </>
  );
}
