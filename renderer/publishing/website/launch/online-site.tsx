import { goLiveMessages } from '../../../messages/go-live/go-live-messages.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { shortAddress } from '../../../ui/labels/short-address.ts';
import { useT } from '../../../ui/language/locale.ts';
import { CopyButton, OutsideButton, OutsideLink } from '../../../ui/links/outside-links.tsx';
import { GoLiveButton } from '../../go-live/go-live-button.tsx';
import { useGoLiveHold } from '../../go-live/use-go-live-hold.ts';
import { useLaunchWords } from './launch-words.ts';
import { OnlineLinks } from './online-links.tsx';
import type { Launch } from './use-launch.ts';

/** The address is the headline. */
export function Online({ project, cloudApp: { detail }, publish, moment }: Launch) {
  const t = useT(releaseMessages);
  const goLive = useT(goLiveMessages);
  const words = useLaunchWords();
  const hold = useGoLiveHold(project);
  const { published_url: url = '', custom_domain, custom_domain_ready } = detail?.app ?? {};
  const isBehind = moment === 'changed';
  return (
    <>
      <section>
        <h2>
          <OutsideLink href={url}>{shortAddress(url)}</OutsideLink>
        </h2>
        {custom_domain && custom_domain_ready && <p>{t('publish.domainReady', { domain: custom_domain })}</p>}
        {words.reach(url) && <p>{words.reach(url)}</p>}
        {isBehind && <p>{hold ?? words.changes(detail)}</p>}
        <div className="acts">
          {isBehind && (
            <GoLiveButton project={project} look="primary" onClick={publish.start}>
              {t('publish.republish')}
            </GoLiveButton>
          )}
          <OutsideButton href={url} primary={!isBehind}>
            {goLive('golive.openSite')}
          </OutsideButton>
          <CopyButton text={url} />
        </div>
      </section>
      <footer>{detail && <OnlineLinks {...{ project, detail, isBehind }} onGoLive={publish.start} />}</footer>
    </>
  );
}
