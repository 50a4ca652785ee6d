import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { Button, LinkButton } from '../../../../ui/controls/button.tsx';
import { useSecondTick } from '../../../../ui/hooks/time/use-second-tick.ts';
import { minutesAndSeconds } from '../../../../ui/labels/dates.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { confirm } from '../../../../ui/modal/confirm.tsx';
import { Sign } from '../../../../ui/signs/sign.tsx';
import { useStore } from '../../../../ui/store.ts';
import { leastScreenshots, mostScreenshots } from '../../../listing/screenshots/capture-shots.ts';
import { SimulatorShotsButton } from '../../../listing/screenshots/simulator-shots-button.tsx';
import { dotted } from '../../../pieces/release-words.ts';
import { listingViewOf } from '../listing-view.ts';
import { useListing } from '../use-listing.ts';
import { autoFillListing } from './auto-fill-listing.ts';
import type { AutoFillStep } from './auto-fill-step.ts';
import { clearedDraft } from './drafted-content.ts';

export function AutoFillEntry({ listingComplete }: { listingComplete: boolean }) {
  const t = useT(releaseMessages);
  const wizard = useListing();
  const { steps, questions } = useStore(listingViewOf(wizard.project.id));
  const doing = steps.find(({ status }) => status === 'doing');
  const failed = steps.filter(({ status }) => status === 'fail').length;
  const running = doing
    ? t('release.autoFillRunningAt', { step: t(`release.auto.${doing.key}`) })
    : t('release.autoFillRunning');

  async function resetAndRefill() {
    const box = {
      title: t('release.resetTitle'),
      body: t('release.resetConfirm'),
      ok: t('release.resetOk'),
      danger: true,
    };
    if (!(await confirm(box))) return;
    wizard.editDraft((draft) => clearedDraft(draft, wizard.hasAscApp));
    await autoFillListing(wizard);
  }

  return (
    <>
      <div className="acts release-ai-entry">
        <Button
          look={listingComplete || wizard.setupDone || wizard.setupInFlight ? 'plain' : 'primary'}
          icon="sparkles"
          busy={wizard.autoFilling}
          disabled={wizard.occupied}
          onClick={() => autoFillListing(wizard)}
        >
          {wizard.autoFilling ? running : t('release.autoFill')}
        </Button>
        <LinkButton look="quiet" disabled={wizard.occupied} onClick={resetAndRefill}>
          {t('release.resetRefill')}
        </LinkButton>
        <small>{t('release.autoFillHint')}</small>
      </div>
      {steps.length > 0 && (
        <aside className="release-autofill" aria-live="polite">
          <ol>
            {steps.map((step) => (
              <StepRow key={step.key} step={step} />
            ))}
          </ol>
          {!wizard.autoFilling && failed > 0 && (
            <p className="acts">
              {t('release.auto.failedHint', { n: failed })}
              <Button size="small" disabled={wizard.occupied} onClick={() => autoFillListing(wizard)}>
                {t('release.auto.retryFailed')}
              </Button>
            </p>
          )}
          {questions.length > 0 && (
            <div className="stack">
              <h4>{t('release.autoFillLeft')}</h4>
              <ul className="quote">
                {questions.map((question) => (
                  <li key={question}>{question}</li>
                ))}
              </ul>
            </div>
          )}
        </aside>
      )}
    </>
  );
}

const signs = { doing: 'working', done: 'passed', skip: 'empty', todo: 'due', fail: 'failed' } as const;

function StepRow({ step: { key, status, note, since } }: { step: AutoFillStep }) {
  const t = useT(releaseMessages);
  const { draft } = useListing();
  useSecondTick(status === 'doing');
  const wantsShots = status === 'todo' && key === 'shots';
  const hasShots = draft.listing.screenshots.length >= leastScreenshots;
  const time = minutesAndSeconds(Math.floor((Date.now() - since) / 1000));
  return (
    <li className={status}>
      <Sign is={wantsShots && hasShots ? 'passed' : signs[status]} />
      <span>{t(`release.auto.${key}`)}</span>
      <div aria-live={status === 'doing' ? 'off' : undefined}>
        {wantsShots ? (
          <ScreenshotTodo />
        ) : (
          dotted(
            note,
            status === 'skip' && t('release.auto.skip'),
            status === 'doing' && t('release.auto.elapsed', { time }),
          )
        )}
      </div>
    </li>
  );
}

function ScreenshotTodo() {
  const t = useT(releaseMessages);
  const { project, draft, occupied, addSimulatorShots, pickScreenshots } = useListing();
  const have = draft.listing.screenshots.length;
  if (have >= leastScreenshots) return t('release.shotsTodo.done', { n: have });
  return (
    <div className="acts">
      {have ? t('release.shotsTodo.more', { n: leastScreenshots - have }) : t('release.shotsTodo.need')}
      <SimulatorShotsButton
        projectId={project.id}
        max={mostScreenshots - have}
        disabled={occupied}
        onUse={addSimulatorShots}
      />
      <Button size="small" disabled={occupied} onClick={pickScreenshots}>
        {t('release.uploadScreenshots')}
      </Button>
    </div>
  );
}
