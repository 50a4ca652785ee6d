/*
 * Offers in one row to create repositories for products that lack one, and shows when that is
 * under way. What it draws follows from the backfill store alone, and its two buttons call the
 * functions that change this store, so the row holds no state of its own.
 */
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { Working } from '../../../ui/controls/tide.tsx';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { useStore } from '../../../ui/store.ts';
import { backfill, dismissBackfill, runRepoBackfill } from './repo-backfill.ts';

/** Offers repositories for the products that have none. */
export function BackfillRow() {
  const t = useT(workspaceMessages);
  const { pending, dismissed, running } = useStore(backfill);
  // Dismissed products stay in `pending`, so they are left out here, both from the count and from
  // what the button hands over to be run.
  const visible = pending.filter(({ id }) => !dismissed.includes(id));
  // Tested before the empty case, so progress stays visible even if nothing is left to offer.
  if (running)
    return (
      <p className="cloud-row" role="status">
        <Working />
        {t('repoBackfill.running')}
      </p>
    );
  if (visible.length === 0) return null;
  return (
    <div className="cloud-row">
      <Icon name="package" size={14} />
      <p>{t('repoBackfill.hint', { count: visible.length })}</p>
      <div className="ways">
        <LinkButton onClick={() => runRepoBackfill(visible)}>{t('repoBackfill.cta')}</LinkButton>
        <LinkButton look="quiet" onClick={dismissBackfill}>
          {t('repoBackfill.dismiss')}
        </LinkButton>
      </div>
    </div>
  );
}
