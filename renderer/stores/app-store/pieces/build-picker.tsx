import { useState } from 'react';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { saveAppStoreExtras } from '../../../release/draft/release-draft.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { shortDate } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Ledger } from '../../../ui/lists/ledger.tsx';
import { dotted } from '../../pieces/release-words.ts';
import { useIosRelease } from '../ios-release-context.ts';
import { buildLabel, firstBuilds } from '../rules/builds.ts';
import { ReleaseStep } from './release-step.tsx';

interface BuildPickerProps {
  onDone(): Promise<unknown>;
  onCancel?(): void;
}

/** Which of the builds in TestFlight goes to Apple's review. */
export function BuildPicker({ onDone, onCancel }: BuildPickerProps) {
  const t = useT(releaseMessages);
  const { projectId, appStore, held } = useIosRelease();
  const [newest] = appStore.builds;
  const [clickedId, choose] = useState<string>();
  const chosenId = clickedId ?? ((appStore.buildPicked && appStore.build) || newest)?.ascBuildId;
  const [showsAll, setShowsAll] = useState(false);
  const shown = showsAll ? appStore.builds : firstBuilds(appStore.builds, chosenId);
  const hidden = appStore.builds.length - shown.length;
  const save = useAction(async () => {
    await saveAppStoreExtras(projectId, { releaseBuildId: chosenId });
    await onDone();
  });
  return (
    <ReleaseStep
      desc={t('iosr.build.pickDesc')}
      note={t('iosr.build.pickHint')}
      error={save.error}
      next={{
        label: t('iosr.build.confirm'),
        busy: save.busy,
        disabled: held || !chosenId,
        run: save.run,
      }}
    >
      <Ledger>
        {shown.map((build) => (
          <li key={build.ascBuildId}>
            <label className="check says">
              <input
                type="radio"
                name="iosr-build"
                checked={build.ascBuildId === chosenId}
                onChange={() => choose(build.ascBuildId)}
              />
              <b>{buildLabel(build)}</b>
              {build === newest && <span className="muted">{t('iosr.build.latest')}</span>}
            </label>
            {build.at && <span className="muted">{t('iosr.build.at', { day: shortDate(build.at) })}</span>}
          </li>
        ))}
      </Ledger>
      {(hidden > 0 || onCancel) && (
        <div className="acts">
          {hidden > 0 && (
            <LinkButton onClick={() => setShowsAll(true)}>{t('iosr.build.more', { n: hidden })}</LinkButton>
          )}
          {onCancel && (
            <LinkButton look="quiet" onClick={onCancel}>
              {t('common.cancel')}
            </LinkButton>
          )}
        </div>
      )}
    </ReleaseStep>
  );
}

export function BuildLine({ onChange }: { onChange(): void }) {
  const t = useT(releaseMessages);
  const { appStore, locked } = useIosRelease();
  const { build, builds } = appStore;
  if (!build) return null;
  const newer = builds[0]?.ascBuildId === build.ascBuildId ? undefined : builds[0];
  return (
    <p className="iosr-buildline">
      {dotted(
        t('iosr.build.line', { name: buildLabel(build) }),
        build.at && t('iosr.build.at', { day: shortDate(build.at) }),
      )}
      {!locked && !newer && builds.length > 1 && (
        <LinkButton onClick={onChange}>{t('iosr.build.change')}</LinkButton>
      )}
      {!locked && newer && (
        <>
          <span className="iosr-newer">{t('iosr.build.newerNote', { latest: buildLabel(newer) })}</span>
          <Button size="small" onClick={onChange}>
            {t('iosr.build.changeNewer')}
          </Button>
        </>
      )}
    </p>
  );
}
