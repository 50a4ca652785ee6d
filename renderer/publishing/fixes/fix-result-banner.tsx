import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { Button, LinkButton } from '../../ui/controls/button.tsx';
import { useT } from '../../ui/language/locale.ts';
import { FixIconPreview } from './fix-icon-preview.tsx';
import { FixNote } from './fix-note.tsx';
import type { FixTurnResult } from './fix-result.ts';

const iconFixIds = ['tova.defaultIcon', 'ios.icon1024', 'android.icons'];
const tones = { done: 'passed', partial: 'waits', none: 'plain' } as const;

interface FixRebuildBannerProps {
  fix: FixTurnResult;
  disabled: boolean;
  /** Something else leads: no filled button. */
  quiet?: boolean;
  rebuildDisabled: boolean;
  onRebuild: () => void;
  onUndo?: () => void;
}

interface FixResultBannerProps extends Omit<FixRebuildBannerProps, 'onRebuild'> {
  /** The checkup no longer finds the problem. */
  resolved: boolean;
  projectId: string;
  onKeep: () => void;
  onRedo: () => void;
  /** Only for the repair of a build. */
  onRebuild?: () => void;
}

export function FixResultBanner(props: FixResultBannerProps) {
  const { fix, disabled, quiet, resolved, projectId, onKeep, onRedo, onRebuild } = props;
  const t = useT(publishMessages);
  if (fix.changed && onRebuild) return <FixRebuildBanner {...props} onRebuild={onRebuild} />;
  const state = !fix.changed ? 'none' : resolved ? 'done' : 'partial';
  const onUndo = fix.changed ? props.onUndo : undefined;
  const main = { size: 'small', look: quiet ? 'plain' : 'primary', disabled } as const;
  const undo = onUndo && (
    <Button size="small" disabled={disabled} onClick={onUndo}>
      {t('pubb.tovaFix.undo')}
    </Button>
  );
  const actions =
    state === 'done' ? (
      <>
        <Button {...main} onClick={onKeep}>
          {t('pubb.tovaFix.keep')}
        </Button>
        {undo}
        <LinkButton disabled={disabled} onClick={onRedo}>
          {t('pubb.tovaFix.redo')}
        </LinkButton>
      </>
    ) : (
      <>
        {undo}
        <Button {...main} onClick={onRedo}>
          {t('pubb.tovaFix.redo')}
        </Button>
        <LinkButton look="quiet" onClick={onKeep}>
          {t('pubb.tovaFix.close')}
        </LinkButton>
      </>
    );
  const picture = iconFixIds.includes(fix.req.id) && (
    <FixIconPreview projectId={projectId} stamp={`${fix.before}|${resolved}`} />
  );
  return (
    <FixNote tone={tones[state]} picture={picture} actions={actions}>
      <b>{t(`pubb.tovaFix.${state}`, { title: fix.title })}</b>
      <small>
        {t(`pubb.tovaFix.${state}Hint`)} {onUndo && t('pubb.tovaFix.undoHint')}
      </small>
    </FixNote>
  );
}

function FixRebuildBanner(props: FixRebuildBannerProps) {
  const { fix, disabled, quiet, rebuildDisabled, onRebuild, onUndo } = props;
  const t = useT(publishMessages);
  const actions = (
    <>
      <Button size="small" look={quiet ? 'plain' : 'primary'} disabled={rebuildDisabled} onClick={onRebuild}>
        {t('pubb.rebuild')}
      </Button>
      {onUndo && (
        <LinkButton disabled={disabled} onClick={onUndo}>
          {t('pubb.tovaFix.undo')}
        </LinkButton>
      )}
    </>
  );
  return (
    <FixNote tone="passed" actions={actions}>
      <b>{t('pubb.tovaFix.build', { title: fix.title })}</b>
      <small>
        {t('pubb.tovaFix.buildHint')} {onUndo && t('pubb.tovaFix.undoHintBuild')}
      </small>
    </FixNote>
  );
}
