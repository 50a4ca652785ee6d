import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { velmora } from '../../../../ui/bridge.ts';
import { Button, RemoveButton } from '../../../../ui/controls/button.tsx';
import { useFilePicker } from '../../../../ui/controls/input/use-file-picker.tsx';
import { useLoaded } from '../../../../ui/hooks/use-loaded.ts';
import { sentences } from '../../../../ui/labels/sentences.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { SimulatorShotsButton } from '../../../listing/screenshots/simulator-shots-button.tsx';
import { useIosRelease } from '../../ios-release-context.ts';
import { ReleaseSection } from '../../pieces/release-section.tsx';
import { blockersOfSection } from '../rules/listing-sections.ts';
import { type Fills, useFill } from '../section-props.ts';
import { mostIosScreenshots, useIosScreenshots } from '../state/use-ios-screenshots.ts';

export function IosScreenshotsSection({ fills = {}, startsOpen }: { fills?: Fills; startsOpen?: boolean }) {
  const t = useT(releaseMessages);
  const { projectId, appStore, locked } = useIosRelease();
  const screenshots = useIosScreenshots();
  const { shots, busy } = screenshots;
  const nativeOnly = useLoaded(projectId, () => velmora.simStatus(projectId)).value?.nativeOnly;
  useFill(fills, 'shots', () => screenshots.capture('fill'));
  return (
    <ReleaseSection
      title={t('iosr.shots.title')}
      desc={sentences(t('iosr.shots.desc'), nativeOnly ? t('iosr.shots.descNative') : '')}
      missing={[t('iosr.shots.atLeastOne')]}
      done={blockersOfSection('shots', appStore.blockers).length === 0}
      summary={t('iosr.sum.shots', { n: shots.length })}
      startsOpen={startsOpen}
      locked={locked}
      busy={screenshots.says}
      note={screenshots.note}
      error={screenshots.error}
    >
      <ul className="release-shots iphone">
        {shots.map(({ ref, url }, index) => (
          <li key={ref}>
            {url ? <img src={url} alt={`${t('as.shots')} ${index + 1}`} /> : <span className="muted">…</span>}
            {!locked && (
              <RemoveButton
                aria-label={t('release.removeScreenshot', { n: index + 1 })}
                disabled={busy}
                onClick={() => screenshots.remove(ref)}
              />
            )}
          </li>
        ))}
      </ul>
      {!locked && (
        <div className="acts">
          {!nativeOnly && (
            <Button size="small" disabled={busy} onClick={() => screenshots.capture('click')}>
              {t(shots.length > 0 ? 'as.shotsRedo' : 'iosr.shots.auto')}
            </Button>
          )}
          <ScreenshotUploadButton
            disabled={busy || shots.length >= mostIosScreenshots}
            onPick={screenshots.upload}
          />
          <SimulatorShotsButton
            projectId={projectId}
            max={mostIosScreenshots}
            disabled={busy}
            openSignal={screenshots.simulatorSignal}
            onUse={screenshots.replace}
          />
        </div>
      )}
    </ReleaseSection>
  );
}

function ScreenshotUploadButton({ disabled, onPick }: { disabled: boolean; onPick(files: File[]): void }) {
  const t = useT(releaseMessages);
  const picker = useFilePicker((_first, files) => onPick(files), {
    accept: 'image/png,image/jpeg',
    multiple: true,
  });
  return (
    <>
      <Button size="small" disabled={disabled} onClick={picker.open}>
        {t('iosr.shots.upload')}
      </Button>
      {picker.input}
    </>
  );
}
