import './panel.css';
import { type ReactNode, useEffect, useState } from 'react';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { useAppStoreState } from '../../../release/app-store/use-app-store-state.ts';
import { onReleaseChange } from '../../../release/caches/release-change.ts';
import { velmora } from '../../../ui/bridge.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { classes } from '../../../ui/controls/classes.ts';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { useFocusRefresh } from '../../../ui/hooks/time/use-focus-refresh.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Bone } from '../../../ui/lists/skeleton.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import { IosReleaseContext } from '../ios-release-context.ts';
import { BuildLine, BuildPicker } from '../pieces/build-picker.tsx';
import { needsBuildPick } from '../rules/builds.ts';
import { isListingEditable, isReleaseHeld } from '../rules/steps.ts';
import { ReleaseSteps } from './release-steps.tsx';

export interface IosReleasePanelProps {
  projectId: string;
  /** The host is busy. */
  disabled: boolean;
  /** The release has moved on. */
  onChanged?(): void;
}

/** An iPhone app's way from TestFlight to the App Store. */
export function IosReleasePanel({ projectId, disabled, onChanged }: IosReleasePanelProps) {
  const t = useT(releaseMessages);
  const { state: appStore, error, load, fresh } = useAppStoreState(projectId);
  useFocusRefresh(load);
  useEffect(() => onReleaseChange(projectId, load), [projectId, load]);
  useEffect(
    () => velmora.onListingSaved((save) => save.projectId === projectId && !save.draft && load()),
    [projectId, load],
  );
  const [picking, setPicking] = useState(false);
  const held = isReleaseHeld(disabled, fresh, appStore?.stage);
  const reload = () => load().finally(onChanged);
  const failure = (told: string) => (
    <Failure error={told}>
      <LinkButton onClick={load}>{t('iosr.reload')}</LinkButton>
    </Failure>
  );

  if (!appStore) return <Frame note={error ? failure(error) : <Loading />} />;
  if (appStore.unavailable === 'no_account') return null;
  if (appStore.unavailable)
    return <Frame note={<p className="muted">{t.word(`as.unavailable.${appStore.unavailable}`)}</p>} />;

  const checking = held && !disabled && <SpinnerLine>{t('iosr.checking')}</SpinnerLine>;
  const locked = !isListingEditable(appStore.stage);
  const mustPick = needsBuildPick(appStore);
  const picks = mustPick || (picking && !locked);
  return (
    <IosReleaseContext value={{ projectId, appStore, locked, held, reload }}>
      <Frame
        stale={!fresh}
        beside={!picks && <BuildLine onChange={() => setPicking(true)} />}
        note={error && !fresh ? failure(t('iosr.staleErr')) : checking}
      >
        {picks && (
          <BuildPicker
            onDone={() => reload().then(() => setPicking(false))}
            onCancel={mustPick ? undefined : () => setPicking(false)}
          />
        )}
        {/* a build that arrives meanwhile must not take away what is being typed */}
        <div className="iosr-steps" hidden={picks}>
          <ReleaseSteps />
        </div>
      </Frame>
    </IosReleaseContext>
  );
}

interface FrameProps {
  stale?: boolean;
  beside?: ReactNode;
  note: ReactNode;
  children?: ReactNode;
}

function Frame({ stale, beside, note, children }: FrameProps) {
  const t = useT(releaseMessages);
  return (
    <section className={classes('release iosr', stale && 'iosr-stale')} aria-label={t('iosr.head')}>
      <header>
        <h3>{t('iosr.head')}</h3>
        {beside}
      </header>
      <div className="iosr-note" role="status">
        {note}
      </div>
      {children}
    </section>
  );
}

function Loading() {
  const t = useT(releaseMessages);
  return (
    <div className="stack" aria-busy="true">
      <SpinnerLine>{t('iosr.loading')}</SpinnerLine>
      <Bone />
      <Bone shape="short" />
    </div>
  );
}
