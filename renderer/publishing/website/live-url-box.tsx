import { useT } from '../../common/language/locale.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { CopyLink, OutsideLink } from '../pieces/links.tsx';

export function LiveUrlBox({ url }: { url: string }) {
  const t = useT(releaseMessages);
  return (
    <div className="live-url">
      <small className="muted">{t('publish.liveSite')}</small>
      <OutsideLink className="cut" href={url}>
        {url}
      </OutsideLink>
      <CopyLink text={url} />
    </div>
  );
}
