import type { ReactNode } from 'react';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { useT } from '../../ui/language/locale.ts';
import { CopyLink, OutsideLink } from '../../ui/links/outside-links.tsx';
import { useLaunchWords } from './launch/launch-words.ts';

export function LiveUrlBox({ url, children }: { url: string; children?: ReactNode }) {
  const t = useT(releaseMessages);
  const reach = useLaunchWords().reach(url);
  return (
    <div className="spread live-url">
      <div>
        <small className="muted">{t('publish.liveSite')}</small>
        <OutsideLink className="cut" href={url}>
          {url}
        </OutsideLink>
        {reach && <small className="muted">{reach}</small>}
      </div>
      <CopyLink text={url} />
      {children}
    </div>
  );
}
