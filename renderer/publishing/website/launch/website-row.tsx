import type { ReactNode } from 'react';
import { goLiveMessages } from '../../../messages/go-live/go-live-messages.ts';
import { StageMark } from '../../../ui/controls/tide.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { OutsideButton } from '../../../ui/links/outside-links.tsx';
import { GoLiveButton } from '../../go-live/go-live-button.tsx';
import { stages } from '../live-mark.tsx';
import { useLaunchWords } from './launch-words.ts';
import type { Launch } from './use-launch.ts';

/** Of a product with two sides, this one: how it stands, and what it takes. */
export function WebsiteRow({
  project,
  cloudApp: { detail },
  publish,
  standing: state,
  onGo,
}: Launch & { onGo(): void }): ReactNode {
  const t = useT(goLiveMessages);
  const words = useLaunchWords();
  const url = detail?.app.published_url;
  const go = () => {
    onGo();
    if (detail) publish.start();
  };
  return (
    <>
      <ul className="places">
        <li>
          <div>
            <b>{t('golive.web')}</b>
            <StageMark stage={stages[state]} label={t(`golive.${state}`)} />
          </div>
          {state === 'changed' && <small>{words.changes(detail)}</small>}
          <div className="acts">
            {state === 'live' && url && <OutsideButton href={url}>{t('golive.openSite')}</OutsideButton>}
            <GoLiveButton project={project} look={state === 'live' ? 'plain' : 'primary'} onClick={go}>
              {t(state === 'live' ? 'golive.goAgain' : 'golive.go')}
            </GoLiveButton>
          </div>
        </li>
      </ul>
      <footer>
        <p className="muted">{t('golive.subWeb')}</p>
      </footer>
    </>
  );
}
