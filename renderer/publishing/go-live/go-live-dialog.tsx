import './go-live.css';
import type { ReactNode } from 'react';
import { endpointMode, hasOwnServer } from '../../../shared/products/products.ts';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { Button } from '../../common/controls/button.tsx';
import { StageMark } from '../../common/controls/tide.tsx';
import { useT } from '../../common/language/locale.ts';
import { Modal } from '../../common/modal/modal.tsx';
import { Notice } from '../../common/notices/notice.tsx';
import { goLiveMessages } from '../../messages/go-live/go-live-messages.ts';
import type { BackendStaleness } from '../pieces/hooks/backend-staleness.ts';
import { OutsideLink } from '../pieces/links.tsx';
import { BackendCard } from './backend-card.tsx';
import { GoLiveButton } from './go-live-button.tsx';
import { backendState, type GoLiveState } from './go-live-state.ts';
import { StageRow } from './stage-row.tsx';
import { useGoLiveHold } from './use-go-live-hold.ts';

interface GoLiveDialogProps {
  endpoint: ProjectRecord;
  /** The product has a second endpoint. */
  other: boolean;
  loggedIn: boolean;
  /** Of a website. */
  state: GoLiveState;
  /** How far an app has come towards the stores, in words. */
  packageStatus: string;
  info?: { url?: string; changedFiles: number; stale?: BackendStaleness };
  onClose(): void;
  onLogin(): void;
  onWeb(): void;
  /** The publish board takes the app to the stores. */
  board: boolean;
  onPackage(os?: StorePlatform): void;
}

/** What it takes to bring one endpoint to its users. */
export function GoLiveDialog(dialog: GoLiveDialogProps) {
  const t = useT(goLiveMessages);
  const { endpoint, other, loggedIn, onClose, onLogin } = dialog;
  const hold = useGoLiveHold(endpoint);
  const isApp = endpointMode(endpoint) === 'app';
  const title = t(isApp ? 'golive.titleApp' : other ? 'golive.titleWeb' : 'golive.title');
  return (
    <Modal title={title} className="go-live hanging" onClose={onClose}>
      {other && <p className="muted">{t(isApp ? 'golive.subApp' : 'golive.subWeb')}</p>}
      {loggedIn && hold && <Notice icon="clock">{hold}</Notice>}
      {!loggedIn && (
        <div className="pub-line">
          <p>{t('golive.needLogin')}</p>
          <Button look="primary" onClick={onLogin}>
            {t('golive.login')}
          </Button>
        </div>
      )}
      <ul>{isApp ? <AppRows {...dialog} /> : <WebsiteRow {...dialog} />}</ul>
    </Modal>
  );
}

function WebsiteRow({ endpoint, loggedIn, state, info, onWeb }: GoLiveDialogProps) {
  const t = useT(goLiveMessages);
  if (!loggedIn) return <Row name={t('golive.web')} />;
  const isLive = state === 'live';
  const changes = [
    state === 'changed' && info?.changedFiles && t('golive.changedFiles', { n: info.changedFiles }),
    info?.stale?.envAfter && t('golive.changedEnv', { n: info.stale.envAfter }),
  ];
  const action = (
    <>
      {isLive && info?.url && <OutsideLink href={info.url}>{t('golive.openSite')}</OutsideLink>}
      <GoLiveButton project={endpoint} look={isLive ? 'plain' : 'primary'} onClick={onWeb}>
        {t(isLive ? 'golive.goAgain' : 'golive.go')}
      </GoLiveButton>
    </>
  );
  return (
    <Row name={t('golive.web')} state={state} detail={changes.filter(Boolean).join(' · ')} action={action} />
  );
}

function AppRows({ endpoint, loggedIn, info, packageStatus, board, onPackage }: GoLiveDialogProps) {
  const t = useT(goLiveMessages);
  const toPackage = loggedIn && <Button onClick={() => onPackage()}>{t('golive.goPackage')}</Button>;
  return (
    <>
      {hasOwnServer(endpoint) && (
        <Row name={t('golive.backend')} state={loggedIn ? backendState(info?.stale) : undefined}>
          {loggedIn && <BackendCard project={endpoint} compact />}
        </Row>
      )}
      {loggedIn && board ? (
        <Row name={t('golive.package')}>
          <StageRow projectId={endpoint.id} onOpen={onPackage} />
        </Row>
      ) : (
        <Row name={t('golive.package')} detail={loggedIn ? packageStatus : ''} action={toPackage} />
      )}
    </>
  );
}

interface RowProps {
  name: string;
  state?: GoLiveState;
  detail?: string;
  action?: ReactNode;
  children?: ReactNode;
}

function Row({ name, state, detail, action, children }: RowProps) {
  const t = useT(goLiveMessages);
  return (
    <li className="pub-stack">
      <div className="pub-line">
        <div>
          <h4>
            <b>{name}</b>
            {state && <StageMark stage={state} label={t(`golive.${state}`)} />}
          </h4>
          {detail && <small className="muted">{detail}</small>}
        </div>
        {action}
      </div>
      {children}
    </li>
  );
}
