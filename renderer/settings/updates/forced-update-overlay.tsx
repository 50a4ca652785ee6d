import './forced-update.css';
import { useEffect, useId, useState } from 'react';
import type { UpdaterState } from '../../../shared/bridge/areas/app.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { Mascot } from '../../ui/boat/mascot.tsx';
import { velmora } from '../../ui/bridge.ts';
import { Button, LinkButton } from '../../ui/controls/button.tsx';
import { useT } from '../../ui/language/locale.ts';
import { Progress } from '../../ui/lists/steps.tsx';
import { ModalFrame } from '../../ui/modal/modal.tsx';
import { forcedStep } from './update-rules.ts';
import { useUpdateState } from './use-update-state.ts';

/** Covers the window while this version is too old and can't replace itself without the person. */
export function ForcedUpdateOverlay() {
  const update = useUpdateState();
  return update?.forced && update.forcedStuck ? <ForcedUpdate update={update} {...update.forced} /> : null;
}

function ForcedUpdate(props: { update: UpdaterState; minVersion: string; note: string | null }) {
  const { update, minVersion, note } = props;
  const t = useT(workspaceMessages);
  const reasonId = useId();
  const [confirmed, setConfirmed] = useState(false);
  const isDownloaded = update.status === 'downloaded';

  useEffect(() => {
    const root = document.getElementById('root');
    root?.toggleAttribute('inert', true);
    return () => root?.removeAttribute('inert');
  }, []);
  useEffect(() => {
    if (confirmed && isDownloaded) velmora.updateInstall();
  }, [confirmed, isDownloaded]);

  const go = () => {
    setConfirmed(true);
    if (isDownloaded) return;
    if (update.version) velmora.updateDownload();
    else velmora.updateCheck();
  };
  return (
    <ModalFrame role="alertdialog" label={t('force.title')} describedBy={reasonId} className="forced-update">
      <Mascot size={72} working={update.status === 'downloading'} />
      <header>
        <h3>{t('force.title')}</h3>
        <p id={reasonId}>{t('force.sub')}</p>
      </header>
      <p className="versions">
        {update.current} → <b>{update.version ?? minVersion}</b>
      </p>
      {note && (
        <p className="news">
          <small>{t('force.whatsNew')}</small>
          {note}
        </p>
      )}
      <ForcedUpdateAction update={update} confirmed={confirmed} onGo={go} />
      <small>{t('force.foot')}</small>
    </ModalFrame>
  );
}

function ForcedUpdateAction(props: { update: UpdaterState; confirmed: boolean; onGo: () => void }) {
  const { update, confirmed, onGo } = props;
  const t = useT(workspaceMessages);
  const openDownloadPage = () => window.open(update.manualUrl, '_blank', 'noopener');
  const manualLink = update.manualUrl && (
    <LinkButton onClick={openDownloadPage}>{t('force.manual')}</LinkButton>
  );
  const wayOn = (label: string, onClick: () => void, reason?: string) => (
    <>
      {reason && <p role="status">{reason}</p>}
      <Button look="primary" size="large" onClick={onClick}>
        {label}
      </Button>
    </>
  );

  switch (forcedStep(update, confirmed)) {
    case 'progress': {
      const percent = update.status === 'downloaded' ? 100 : Math.round(update.percent ?? 0);
      const doing = t(percent < 100 ? 'force.downloading' : 'force.installing');
      return (
        <div className="doing">
          <Progress value={Math.max(3, percent) / 100} label={doing} />
          <span role="status">{doing}</span>
          {percent}%
        </div>
      );
    }
    case 'move':
      return wayOn(t('force.move'), () => velmora.updateMoveToApps(), t('force.needsMove'));
    case 'manual':
      return wayOn(t('force.manual'), openDownloadPage, t('force.manualHint'));
    case 'failed':
      return (
        <>
          <p role="status">
            <b>{t('force.failed')}</b>
            <br />
            {update.cause ? t(`update.cause.${update.cause}`) : update.error}
          </p>
          {wayOn(t('update.retry'), onGo)}
          {manualLink}
        </>
      );
    case 'go':
      return wayOn(t('force.go'), onGo);
    case 'finding':
      return (
        <>
          <Button look="primary" size="large" busy>
            {t('force.finding')}
          </Button>
          {manualLink}
        </>
      );
  }
}
