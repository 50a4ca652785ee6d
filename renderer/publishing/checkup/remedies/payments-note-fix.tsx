import { useState } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { loadReleaseDraft } from '../../../release/draft/release-draft.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { UserError } from '../../../ui/errors/friendly-error.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import type { Remedy, RemedyProps } from '../remedy.ts';
import { AtWork, useHowTo } from './how-to.tsx';
import {
  hasPaymentsNote,
  longestInstructions,
  paymentsReviewNote,
  withPaymentsNote,
} from './payments-note.ts';
import { saveToRelease } from './save-to-release.ts';

/** Tells Apple's reviewer why the app takes payments of its own. */
export function usePaymentsNoteFix({ item, projectId, disabled }: RemedyProps): Remedy {
  const t = useT(publishMessages);
  const howTo = useHowTo(item);
  const note = paymentsReviewNote(item.fix?.keys ?? []);
  const [added, setAdded] = useState(false);
  const found = useLoaded(projectId, async () =>
    hasPaymentsNote((await loadReleaseDraft(projectId)).content.reviewInstructions),
  );
  const add = useAction(async () => {
    await saveToRelease(projectId, (draft) => {
      const reviewInstructions = withPaymentsNote(draft.content.reviewInstructions, note);
      if (reviewInstructions === null)
        throw new UserError(t('pubb.payNote.noRoom', { max: longestInstructions }));
      return { ...draft, content: { ...draft.content, reviewInstructions } };
    });
    setAdded(true);
  });
  const isDone = added || found.value;
  return {
    actions: add.busy ? (
      <AtWork>{t('pubb.payNote.adding')}</AtWork>
    ) : (
      <>
        {howTo.link}
        {isDone ? (
          <span className="check-state" role="status">
            <Icon name="tick" />
            {t('pubb.payNote.done')}
          </span>
        ) : (
          <LinkButton disabled={disabled} onClick={() => add.run()}>
            {t('pubb.payNote.add')}
          </LinkButton>
        )}
      </>
    ),
    panel: (
      <>
        {howTo.text}
        {!isDone && <small>{t('pubb.payNote.hint')}</small>}
        <blockquote lang="en">{note}</blockquote>
        <small>{t('pubb.payNote.digital')}</small>
        <Failure error={add.error} />
      </>
    ),
  };
}
