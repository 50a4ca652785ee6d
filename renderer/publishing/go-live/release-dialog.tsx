import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { hasOwnServer } from '../../../shared/products/products.ts';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { OsPublishStatus } from '../../../shared/release/os-status.ts';
import { goLiveMessages } from '../../messages/go-live/go-live-messages.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { stageLine } from '../../release/progress/os-texts.ts';
import { playAccountLabel } from '../../release/progress/store-account.ts';
import { Button } from '../../ui/controls/button.tsx';
import { StageMark } from '../../ui/controls/tide.tsx';
import { useT } from '../../ui/language/locale.ts';
import { Notice } from '../../ui/notices/notice.tsx';
import { furthestBoat } from '../board/now/boat-stage.ts';
import { LaunchFrame } from './launch-frame.tsx';
import { ServerLine } from './server-line.tsx';
import { useGoLiveHold } from './use-go-live-hold.ts';
import { type Sides, useSides } from './use-sides.ts';

interface ReleaseDialogProps {
  project: ProjectRecord;
  loggedIn: boolean;
  /** The product has a website too. */
  other: boolean;
  /** How far the app has come towards the stores, in words. */
  packageStatus: string;
  /** The publish board takes the app to the stores. */
  board: boolean;
  onPackage(os?: StorePlatform): void;
  onLogin(): void;
  onClose(): void;
}

/** An app goes two ways, and its server comes along. */
export function ReleaseDialog(dialog: ReleaseDialogProps) {
  const { project, loggedIn, board, packageStatus, onPackage, onLogin, onClose } = dialog;
  const t = useT(goLiveMessages);
  const title = t('golive.titleApp');
  if (loggedIn && board) return <Ways {...dialog} title={title} />;
  return (
    <LaunchFrame title={title} boat={{ frames: 1 }} onClose={onClose}>
      <ul className="places">
        <li>
          <b>{t('golive.package')}</b>
          <small>{loggedIn ? packageStatus : t('golive.needLogin')}</small>
          <Button look="primary" onClick={() => (loggedIn ? onPackage() : onLogin())}>
            {t(loggedIn ? 'golive.goPackage' : 'golive.login')}
          </Button>
        </li>
      </ul>
      {loggedIn && hasOwnServer(project) && <ServerLine project={project} />}
    </LaunchFrame>
  );
}

function Ways({ project, other, title, onPackage, onClose }: ReleaseDialogProps & { title: string }) {
  const t = useT(goLiveMessages);
  const board = useT(publishMessages);
  const hold = useGoLiveHold(project);
  const sides = useSides(project.id);
  return (
    <LaunchFrame title={title} boat={furthestBoat(sides.all)} onClose={onClose}>
      {hold && <Notice icon="clock">{hold}</Notice>}
      {other && <p className="aside">{t('golive.subApp')}</p>}
      <ul className="places" aria-label={board('pubb.stageRowLabel')}>
        {sides.board && sides.all.length > 0 ? (
          sides.all.map((side) => (
            <Way key={side.os} side={side} sides={sides} onOpen={() => onPackage(side.os)} />
          ))
        ) : (
          <li>
            <b>{t('golive.package')}</b>
            <small>
              {sides.error || board(sides.loading ? 'pubb.stageRowLoading' : 'pubb.stageRowNone')}
            </small>
            <Button look="soft" onClick={() => onPackage()}>
              {board('pubb.stageRowGo')}
            </Button>
          </li>
        )}
      </ul>
      {hasOwnServer(project) && (
        <ServerLine project={project} unbuilt={sides.all.every((side) => side.state === 'none')} />
      )}
    </LaunchFrame>
  );
}

/** The side that waits for the person has the fill; while both are equal, neither. */
function Way({ side, sides, onOpen }: { side: OsPublishStatus; sides: Sides; onOpen(): void }) {
  const t = useT(publishMessages);
  const status = useT(workspaceMessages);
  const goOn = useT(goLiveMessages)('golive.continue');
  const { os, state, live } = side;
  const isInStore = os === 'android' || live;
  const { board, extras, all } = sides;
  const waiting = all.filter(({ who }) => who === 'you');
  const isOnlyOne = waiting.length === 1 && waiting[0]?.os === os;
  const isEqual = waiting.length === all.length;
  const unbuilt = t(board?.buildsUnavailable ? 'pubb.stageRowLoading' : 'pubb.stageRowNone');
  const says = (board && stageLine(board, side, t)) ?? unbuilt;
  const account = os === 'android' && playAccountLabel(extras.creds);
  const label = isOnlyOne && state !== 'none' ? goOn : t('pubb.stageRowOpen');
  return (
    <li>
      <div>
        <b>{t(`pubb.row.${os}`)}</b>
        {(state === 'done' || live) && (
          <StageMark
            stage={isInStore ? 'live' : 'testing'}
            label={status(isInStore ? 'status.store' : 'status.internal')}
          />
        )}
      </div>
      <small className="parts">
        <span>{says}</span>
        {account && <span>{account}</span>}
      </small>
      <Button
        look={isOnlyOne ? 'primary' : isEqual ? 'soft' : 'plain'}
        aria-label={`${label} ${t(`pubb.row.${os}`)}`}
        onClick={onOpen}
      >
        {label}
      </Button>
    </li>
  );
}
