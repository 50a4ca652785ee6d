import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { requestEnvKeys } from '../../../release/cloud-app/env-request.ts';
import { velmora } from '../../../ui/bridge.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useFilePicker } from '../../../ui/controls/input/use-file-picker.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { replaceIconWith } from '../icon/make-icon-images.ts';
import type { Remedy, RemedyProps } from '../remedy.ts';
import { AtWork, useHowTo } from './how-to.tsx';

interface OneClick {
  label: string;
  hint: string;
  /** What is being done, while it is. */
  working?: string | false;
  error?: string;
  click: () => void;
}

function useOneClickFix(
  { item, disabled }: RemedyProps,
  { label, hint, working, error = '', click }: OneClick,
): Remedy {
  const howTo = useHowTo(item);
  return {
    actions: working ? (
      <AtWork>{working}</AtWork>
    ) : (
      <>
        {howTo.link}
        <LinkButton disabled={disabled} onClick={() => click()}>
          {label}
        </LinkButton>
      </>
    ),
    panel: (
      <>
        {howTo.text}
        <small>{hint}</small>
        <Failure error={error} />
      </>
    ),
  };
}

/** A change of the project, after which it is checked again. */
const useChange = <Values extends unknown[]>(
  { onDone }: RemedyProps,
  change: (...values: Values) => Promise<unknown>,
) => useAction((...values: Values) => change(...values).then(() => onDone()));

export function useTabletOffFix(props: RemedyProps): Remedy {
  const t = useT(publishMessages);
  const { run, busy, error } = useChange(props, () => velmora.publishConfigFix(props.projectId, 'tabletOff'));
  return useOneClickFix(props, {
    label: t('pubb.tablet.off'),
    hint: t('pubb.tablet.hint'),
    working: busy && t('pubb.tablet.offing'),
    error,
    click: run,
  });
}

export function useBlockPermissionsFix(props: RemedyProps): Remedy {
  const t = useT(publishMessages);
  const { keys = [], kind = 'media' } = props.item.fix ?? {};
  const isMedia = kind === 'media' && props.item.id === 'android.mediaPermissions';
  const { run, busy, error } = useChange(props, () =>
    velmora.publishMediaBlock(props.projectId, keys.length > 0 ? keys : undefined),
  );
  return useOneClickFix(props, {
    label: t('pubb.media.block'),
    hint: isMedia ? t('pubb.media.blockHint') : t('pubb.perm.blockHint', { perms: keys.join(', ') }),
    working: busy && t('pubb.media.blocking'),
    error,
    click: run,
  });
}

export function useIconFix(props: RemedyProps): Remedy {
  const t = useT(publishMessages);
  const { run, busy, error } = useChange(props, (file: File) => replaceIconWith(props.projectId, file));
  const picker = useFilePicker(run);
  const { actions, panel } = useOneClickFix(props, {
    label: t('pubb.icon.pick'),
    hint: t('pubb.icon.hint'),
    working: busy && t('pubb.icon.making'),
    error,
    click: picker.open,
  });
  return {
    actions,
    panel: (
      <>
        {panel}
        {picker.input}
      </>
    ),
  };
}

export function useEnvKeysFix(props: RemedyProps): Remedy {
  const t = useT(publishMessages);
  return useOneClickFix(props, {
    label: t('pubb.env.open'),
    hint: t('pubb.env.hint'),
    click: () => requestEnvKeys(props.projectId, props.item.fix?.keys ?? []),
  });
}
