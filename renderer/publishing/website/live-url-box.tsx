import type { ReactNode } from 'react';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { useT } from '../../ui/language/locale.ts';
import { CopyLink, OutsideLink } from '../../ui/links/outside-links.tsx';

export function LiveUrlBox({ url, children }: { url: string; children?: ReactNode }) {
  const t = useT(releaseMessages);
  return (
    <div className="spread live-url">
      <div>
        <small className="muted">{t('publish.liveSite')}</small>
        <OutsideLink className="cut" href={url}>
          {url}
        </OutsideLink>
      </div>
      <CopyLink text={url} />
      {children}
    </div>
  );
}
