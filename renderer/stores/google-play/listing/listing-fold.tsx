import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';

/** Stands for the listing's form once nothing in it is missing. */
export function ListingFold({
  done,
  ready,
  open,
  onToggle,
}: {
  done: boolean;
  ready?: boolean;
  open: boolean;
  onToggle: () => void;
}) {
  const t = useT(releaseMessages);
  return (
    <p className="acts release-listing-fold" role="status">
      <span className="muted">
        {t(`release.listingFold.${done ? 'done' : ready ? 'ready' : 'submitted'}`)}
      </span>
      <LinkButton aria-expanded={open} onClick={onToggle}>
        {t(open ? 'release.listingFold.hide' : 'release.listingFold.show')}
      </LinkButton>
    </p>
  );
}
