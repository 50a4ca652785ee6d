import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { hasReachedAppStore, nextThing } from '../../../../shared/release/next-thing.ts';
import { readyBuildOf } from '../../../../shared/release/store-rows.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { stageText } from '../../../release/app-store/stage-text.ts';
import { type FocusRowKey, usePublishFocusOpen } from '../../../release/board/publish-focus.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { BackendCard } from '../../go-live/backend-card.tsx';
import { useBoard } from '../board-context.ts';
import { FixBanner, fixLeads } from '../notices/fix-banner.tsx';
import { BoardSettings } from '../settings/board-settings.tsx';
import { BoardFlow } from '../steps/board-flow.tsx';
import { BoardRelease } from '../steps/board-release.tsx';
import { AddTargetCard } from '../systems/add-target-card.tsx';
import { OsTabs } from '../systems/os-tabs.tsx';
import { boatStage } from './boat-stage.ts';
import { chooseFocus } from './cards/focus-card-for.ts';
import { FocusCard, FocusCardLoading } from './focus-card.tsx';
import { FocusRowItem } from './focus-row-item.tsx';
import { type FocusRow, focusRows } from './focus-rows.ts';
import { useFocusSide } from './use-focus-side.ts';
import { useOpenRow } from './use-open-row.ts';

/** The board of an app: for the chosen system, what to do now and how each part stands. */
export function MobileFocusList() {
  const t = useT(publishMessages);
  const releaseText = useT(releaseMessages);
  const shown = useBoard();
  const { project, board, state, actions, extras, os, statuses, adding, showSystem } = shown;
  const { canAct, canRelease } = shown;
  const { openKey, openItem, open, toggle } = useOpenRow<FocusRowKey>(os);
  usePublishFocusOpen(project.id, open);
  const { input, card, submit, failure, ...acts } = useFocusSide(open);

  const isAtWork = input.building || input.fixing;
  // Where nothing newer can be had, what was known last stays in sight.
  const loading = !extras.fresh && !isAtWork && !(state.offline || state.err || extras.unreachable);
  const checking = state.autoChecking && !loading && !input.building;
  const boat = boatStage(input);
  const rowNow = (row: FocusRow): FocusRow => {
    if (loading) return { ...row, sign: 'working', sum: t('focus.rowLoading') };
    return checking && row.key === 'settings'
      ? { ...row, sign: 'working', sum: t('focus.rowChecking') }
      : row;
  };
  const rows = focusRows(board, extras, input, t, (stage) => stageText(releaseText, stage));
  const bodies = {
    backend: <BackendCard project={project} refreshKey={board} disabled={!canAct} />,
    web: <BoardFlow web="only" {...acts} />,
    store: <BoardFlow web="skip" {...acts} />,
    // While a new build is under way, the listing of an earlier one stays open.
    release: (hasReachedAppStore(input) || input.release?.build) && <BoardRelease />,
    settings: <BoardSettings />,
  };
  // With newer code the open row has this button itself.
  const offersBuild =
    !loading && !isAtWork && readyBuildOf(board, os) && !(openKey === 'store' && input.codeAhead > 0);
  const buildNew = offersBuild && (
    <Button size="small" disabled={!canRelease} onClick={() => acts.run('build')}>
      {t('pubb.buildNew')}
    </Button>
  );
  // A row with a form of its own takes the place of "Now", but only the card sends an error to those who can help.
  const isToldInRow = openKey !== undefined && openKey === chooseFocus(nextThing(input)) && !card?.report;
  const now = loading ? (
    <FocusCardLoading boat={boat} />
  ) : (
    card &&
    !isToldInRow && (
      <FocusCard now={card} {...{ boat, checking }} {...acts} submitting={submit.busy} failure={failure} />
    )
  );

  return (
    <>
      {submit.confirmUI}
      <OsTabs {...{ board, statuses, adding, loading }} value={os} onPick={showSystem} />
      {adding ? (
        <AddTargetCard
          projectId={project.id}
          source={board.source}
          onDone={async (added) => {
            await actions.load();
            showSystem(added, false);
          }}
        />
      ) : (
        <>
          {fixLeads(shown) ? (
            <div className="pubb-notices">
              <FixBanner />
            </div>
          ) : (
            now
          )}
          <ul className="focus-rows">
            {rows.map((row) => (
              <FocusRowItem
                key={row.key}
                ref={row.key === openKey ? openItem : undefined}
                row={rowNow(row)}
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
