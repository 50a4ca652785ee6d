import './push.css';
import type { PushKeyState } from '../../../shared/records/publishing/push-key.ts';
import { pushKeyMessages } from '../../messages/push-key/push-key-messages.ts';
import { classes } from '../../ui/controls/classes.ts';
import { useT } from '../../ui/language/locale.ts';
import { LineFold } from '../../ui/lists/line-fold.tsx';
import { PushKeyAutoCreate } from './key/push-key-auto-create.tsx';
import { PushKeyManualPick } from './key/push-key-manual-pick.tsx';
import { PushKeySummary } from './key/push-key-summary.tsx';
import { keepPushState, usePushState } from './push-state.ts';

export interface IosPushKeyPanelProps {
  projectId: string;
  /** Its content alone, without the fold. */
  inline?: boolean;
  /** The Apple team that the board knows. */
  teamId?: string;
  onChange?(): void;
}

/** The key with which an app's server sends messages to iPhones; nothing for an app that sends none. */
export function IosPushKeyPanel({ projectId, inline, teamId, onChange }: IosPushKeyPanelProps) {
  const t = useT(pushKeyMessages);
  const state = usePushState(projectId);
  if (!state?.uses) return null;
  const onState = (state: PushKeyState) => {
    keepPushState(projectId, state);
    onChange?.();
  };
  const piece = { projectId, state, onState };
  // The keys end what was asked for another project, or with another push key.
  const body = state.key ? (
    <PushKeySummary key={`${projectId} ${state.key.keyId}`} {...piece} stored={state.key} />
  ) : (
    <PushKeyAutoCreate
      key={projectId}
      {...piece}
      teamId={teamId ?? state.lastTeamId ?? undefined}
      manual={<PushKeyManualPick {...piece} teamId={state.lastTeamId ?? teamId} />}
    />
  );
  if (inline) return <div className="pubb-step-panel ipush">{body}</div>;
  const status = state.key
    ? t(`check.${state.key.check ?? 'network'}`, { bundle: state.bundleId ?? '' })
    : t('needKey');
  const sum = <span className={classes('ipush-sum', state.key?.check === 'ok' && 'ipush-ok')}>{status}</span>;
  return (
    <LineFold className="ipush-fold" label={t('title')} sum={sum}>
      <div className="inside ipush">
        <p className="remark">{t('detected')}</p>
        {body}
      </div>
    </LineFold>
  );
}
