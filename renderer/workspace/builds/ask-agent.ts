import type { ProjectRecord } from '../../../shared/records/project.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { UserError } from '../../ui/errors/friendly-error.ts';
import { currentT } from '../../ui/language/locale.ts';
import { nextChange } from '../../ui/store.ts';
import { isChatOpenFor } from '../sending/send-message.ts';
import { sendTurn } from '../sending/send-turn.ts';
import { chat } from '../state/chat.ts';
import { isWorking } from '../state/turns.ts';

/** Answers when the turn has ended. Unlike `sendMessage` it never queues, and throws when the agent didn't get it. */
export async function askAgent(project: ProjectRecord, text: string): Promise<void> {
  while (chat.get().chatLoading) await nextChange(chat); // it takes no message while it is read
  if (isWorking(project) || !isChatOpenFor(project)) {
    throw new UserError(currentT(releaseMessages)('busy.aiWorking'));
  }
  let failed: { failure: unknown } | undefined;
  await sendTurn(project, { from: 'screen', text, images: [] }, (failure) => {
    failed = { failure };
  });
  if (failed) throw failed.failure;
}
