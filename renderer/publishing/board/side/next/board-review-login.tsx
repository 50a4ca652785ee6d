import { useState } from 'react';
import { publishMessages } from '../../../../../shared/messages/publish/publish-messages.ts';
import type { ReleaseDraft } from '../../../../../shared/records/publishing/release-workflow.ts';
import { useReviewLoginGate } from '../../../../release/draft/review-login-gate.ts';
import { storeAccountState } from '../../../../release/progress/store-account.ts';
import { isReviewLoginDue } from '../../../../stores/app-store/review-login/review-login.ts';
import { ReviewLoginCard } from '../../../../stores/app-store/review-login/review-login-card.tsx';
import { useT } from '../../../../ui/language/locale.ts';
import { LineFold } from '../../../../ui/lists/line-fold.tsx';
import type { BoardContext } from '../../board-context.ts';

/** What holds an upload to TestFlight back, whether the card is due in the board's flow, and that card. */
export function useBoardReviewLogin(
  { props, board, x, platform, releaseDisabled: disabled, reload }: BoardContext,
  quiet = false,
) {
  const projectId = props.project.id;
  const { gate, likely, draft, saved } = useReviewLoginGate(projectId, x.release, platform.value === 'ios');
  const onSaved = (confirmed: ReleaseDraft) => {
    saved(confirmed);
    reload();
  };
  const sharedAccount = storeAccountState('apple', x) === 'shared';
  return {
    gate,
    draft,
    isDue: isReviewLoginDue({ board, subs: x.subs, platform: platform.value, loaded: x.loaded, gate }),
    card: <ReviewLoginCard {...{ projectId, disabled, likely, sharedAccount, quiet, onSaved }} />,
  };
}

/** The card's fold among the board's settings, unless it stands in the flow. */
export function ReviewLoginSection({ c }: { c: BoardContext }) {
  const t = useT(publishMessages);
  const { draft, isDue, card } = useBoardReviewLogin(c, true);
  const [open, setOpen] = useState(false);
  if (!c.x.loaded || isDue) return null;

  const user = draft?.content.login === 'yes' && draft.content.reviewLogin?.username;
  const confirmed = user ? t('pubb.review.sumAccount', { user }) : t('pubb.review.sumNoLogin');
  const sum =
    draft &&
    (draft.content.reviewConfirmed ? confirmed : <span className="wanted">{t('pubb.review.sumTodo')}</span>);
  return (
    <LineFold
      label={t('pubb.review.title')}
      sum={sum}
      open={open}
      onToggle={({ currentTarget }) => setOpen(currentTarget.open)}
    >
      <div className="inside">{open && card}</div>
    </LineFold>
  );
}
