import './preview-states.css';
import { type ReactNode, useState } from 'react';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { Hull, type HullProps } from '../../../ui/boat/hull.tsx';
import { velmora } from '../../../ui/bridge.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { classes } from '../../../ui/controls/classes.ts';
import { ErrorText } from '../../../ui/errors/error-text.tsx';
import { RawText } from '../../../ui/errors/raw-text.tsx';
import { useSecondTick } from '../../../ui/hooks/time/use-second-tick.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { useT } from '../../../ui/language/locale.ts';
import { sendMessage } from '../../sending/send-message.ts';
import { useEndpoint } from '../../state/endpoint.ts';
import { useSelectedEndpoint } from '../../state/products.ts';
import { useBusy } from '../../state/turns.ts';
import { restartPreview, showAnswer, showPagesOnly } from '../preview-actions.ts';
import { storedSnapshot } from './snapshots.ts';

/** Built and painted, with the sail still down. */
export const moored: HullProps = { frames: 1, planks: 1, paint: 1, sail: 0.06 };

interface SceneProps {
  boat: HullProps;
  snap?: string | null;
  children: ReactNode;
}

/** Until there is a page to show, the boat stands on the pane's own horizon. */
export function PreviewScene({ boat, snap, children }: SceneProps) {
  return (
    <div className={classes('preview-state empty', snap && 'pv-snap')}>
      {snap && <img src={snap} alt="" />}
      <Hull {...boat} />
      <div role="status">{children}</div>
    </div>
  );
}

interface FixButtonProps {
  look: 'primary' | 'soft';
  prompt?: 'preview.fixPrompt' | 'preview.noPagePrompt';
}

function FixButton({ look, prompt = 'preview.fixPrompt' }: FixButtonProps) {
  const t = useT(workspaceMessages);
  return (
    <Button look={look} size="small" disabled={useBusy()} onClick={() => sendMessage(t(prompt))}>
      {t('preview.fixWithTova')}
    </Button>
  );
}

/** Why there is no page, only the project's own programs know. */
function ServerLog() {
  const t = useT(workspaceMessages);
  const projectId = useEndpoint('projectId') ?? '';
  const { value } = useLoaded(projectId, () => velmora.previewLog(projectId));
  return value ? <RawText summary={t('preview.log')}>{value}</RawText> : null;
}

/** Plain pages can be seen without their server, which may lack a database here. */
function PagesOnlyButton() {
  const t = useT(workspaceMessages);
  const { devScript, staticDir } = useSelectedEndpoint()?.external ?? {};
  if (!devScript || !staticDir) return null;
  return (
    <Button size="small" onClick={showPagesOnly}>
      {t('preview.pagesOnly')}
    </Button>
  );
}

/** What is known of why it doesn't start. */
function Reason() {
  const reason = useEndpoint('preview')?.failure;
  if (!reason) return null;
  return (
    <div>
      <ErrorText text={reason} />
    </div>
  );
}

export function PreviewStarting({ projectId }: { projectId: string }) {
  const t = useT(workspaceMessages);
  const since = useEndpoint('previewStartingSince');
  const [snap] = useState(() => storedSnapshot(projectId));
  const elapsed = since ? Math.floor((Date.now() - since) / 1000) : 0;
  const isStuck = elapsed >= 90;
  useSecondTick(!isStuck);
  if (isStuck) {
    return (
      <PreviewScene boat={moored} snap={snap}>
        <b>{t('preview.startingStuckTitle')}</b>
        <Reason />
        <p>{t('preview.startingStuck')}</p>
        <div className="ways">
          <FixButton look="soft" />
          <PagesOnlyButton />
        </div>
        <ServerLog />
      </PreviewScene>
    );
  }
  const isSlow = elapsed >= 20;
  return (
    <PreviewScene boat={{ ...moored, sail: 0.5, afloat: true }} snap={snap}>
      <b>{t(isSlow ? 'preview.startingSlowTitle' : 'preview.startingTitle')}</b>
      <p>{t(isSlow ? 'preview.startingSlow' : 'preview.startingHint')}</p>
    </PreviewScene>
  );
}

export function PreviewFailed() {
  const t = useT(workspaceMessages);
  return (
    <PreviewScene boat={moored}>
      <b>{t('preview.failed')}</b>
      <Reason />
      <p>{t('preview.failedHint')}</p>
      <div className="ways">
        <FixButton look="primary" />
        <Button size="small" onClick={restartPreview}>
          {t('preview.retry')}
        </Button>
        <PagesOnlyButton />
      </div>
      <ServerLog />
    </PreviewScene>
  );
}

/** An API needs no page, so nothing is called broken here. */
export function NoFrontPage() {
  const t = useT(workspaceMessages);
  return (
    <PreviewScene boat={moored}>
      <b>{t('preview.noPage')}</b>
      <p>{t('preview.noPageHint')}</p>
      <div className="ways">
        <FixButton look="primary" prompt="preview.noPagePrompt" />
        <Button size="small" onClick={showAnswer}>
          {t('preview.showAnswer')}
        </Button>
      </div>
      <ServerLog />
    </PreviewScene>
  );
}
