import { useState } from 'react';
import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { Button, LinkButton, RemoveButton } from '../../../../ui/controls/button.tsx';
import { TextArea } from '../../../../ui/controls/field.tsx';
import { Fold } from '../../../../ui/controls/fold.tsx';
import { useT } from '../../../../ui/language/locale.ts';
import { mostScreenshots } from '../../../listing/screenshots/capture-shots.ts';
import { SimulatorShotsButton } from '../../../listing/screenshots/simulator-shots-button.tsx';
import { useWizard } from '../../wizard-context.ts';
import { isUploaded, withAddresses } from '../listing-sections.ts';
import { useListing } from '../use-listing.ts';

export function ImagesSection() {
  const t = useT(releaseMessages);
  const wizard = useListing();
  const { screenshots, featureGraphic } = wizard.draft.listing;
  const room = mostScreenshots - screenshots.length;
  const noMore = wizard.occupied || room <= 0;
  // as typed while the box has the keyboard, since the list keeps no empty line
  const [typed, setTyped] = useState<string>();

  return (
    <>
      <div className="stack">
        <h4>{t('release.screenshotsLabel')}</h4>
        <ul className="release-shots">
          {screenshots.map((entry, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: an address can be there twice
            <li key={index}>
              <Picture entry={entry} name={`${t('release.screenshot')} ${index + 1}`} />
              <RemoveButton
                aria-label={t('release.removeScreenshot', { n: index + 1 })}
                onClick={() => wizard.editListing({ screenshots: screenshots.toSpliced(index, 1) })}
              />
            </li>
          ))}
        </ul>
        <div className="acts">
          <Button
            size="small"
            busy={wizard.imageJob === 'shots'}
            disabled={noMore}
            onClick={wizard.captureScreenshots}
          >
            {t('release.autoShots')}
          </Button>
          <Button size="small" disabled={noMore} onClick={wizard.pickScreenshots}>
            {t('release.uploadScreenshots')}
          </Button>
          <SimulatorShotsButton
            projectId={wizard.project.id}
            max={room}
            disabled={noMore}
            onUse={wizard.addSimulatorShots}
          />
        </div>
        <p className="remark">{t('release.autoShotsHint')}</p>
      </div>
      <div className="stack">
        <h4>{t('release.featureGraphic')}</h4>
        <div className="release-graphic">
          {featureGraphic && <Picture entry={featureGraphic} name={t('release.featureGraphic')} />}
          <div className="stack">
            <div className="acts">
              <Button
                size="small"
                busy={wizard.imageJob === 'feature'}
                disabled={wizard.occupied}
                onClick={wizard.makeFeatureGraphic}
              >
                {t('release.featureGraphicMake')}
              </Button>
              <Button size="small" disabled={wizard.occupied} onClick={wizard.uploadFeatureGraphic}>
                {t('release.featureGraphicUpload')}
              </Button>
              {featureGraphic && (
                <LinkButton look="quiet" onClick={() => wizard.editListing({ featureGraphic: undefined })}>
                  {t('release.featureGraphicRemove')}
                </LinkButton>
              )}
            </div>
            <p className="remark">{t('release.featureGraphicHint')}</p>
          </div>
        </div>
      </div>
      <Fold summary={t('release.addScreenshotUrls')}>
        <TextArea
          aria-label={t('release.addScreenshotUrls')}
          placeholder="https://…"
          value={typed ?? screenshots.filter((entry) => !isUploaded(entry)).join('\n')}
          onBlur={() => setTyped(undefined)}
          onChange={({ target }) => {
            setTyped(target.value);
            wizard.editListing({ screenshots: withAddresses(screenshots, target.value) });
          }}
        />
      </Fold>
    </>
  );
}

function Picture({ entry, name }: { entry: string; name: string }) {
  const { workflow, set } = useWizard();
  const url = workflow.assets.find(({ ref }) => ref === entry)?.url ?? entry;
  return (
    <button type="button" className="release-picture" onClick={() => set({ lightbox: url })}>
      <img src={url} alt={name} />
    </button>
  );
}
