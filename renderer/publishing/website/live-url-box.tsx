import type { ReactNode } from 'react';
import { useT } from '../../common/language/locale.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { CopyLink, OutsideLink } from '../pieces/links.tsx';

export function LiveUrlBox({ url, children }: { url: string; children?: ReactNode }) {
  const t = useT(releaseMessages);
  return (
    <div className="pub-line live-url">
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
