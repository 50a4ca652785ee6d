import type { AssistantMessage } from '../../../../shared/records/chat-message.ts';
import { inspireMessages } from '../../../messages/inspire/inspire-messages.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { Chip } from '../../../ui/controls/choices.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { useIsBroughtIn } from '../../state/products.ts';
import { useActionState } from '../cards/action-states.ts';
import { parseNextChips } from '../reply/reply-text.ts';
import { answer } from './answer.ts';

const dayMs = 86_400_000;

interface SuggestionsProps {
  /** The last reply. */
  message: AssistantMessage;
  /** A brief exists, so the questions before it are over. */
  briefed: boolean;
}

/** What the person might say next, a click away. */
export const Suggestions = (props: SuggestionsProps) => (
  <div className="suggestions">
    <Choices {...props} />
  </div>
);

function Choices({ message, briefed }: SuggestionsProps) {
  const t = useT(workspaceMessages);
  const ti = useT(inspireMessages);
  const actionWaits = useActionState(message.id) === undefined && message.action !== undefined;
  const isBroughtIn = useIsBroughtIn();
  const say = (text: string) => () => answer(message, text);

  if (message.turnOutcome === 'aborted') {
    const isFresh = Date.now() - Date.parse(message.createdAt) < dayMs;
    return (
      <>
        <span className="muted">{t('chat.turnStopped')}</span>
        {!isBroughtIn && (
          <Button look={isFresh ? 'primary' : 'plain'} size="small" onClick={say(t('chat.resumePrompt'))}>
            {t('chat.resume')}
          </Button>
        )}
      </>
    );
  }
  if (message.repairTimeout && !actionWaits) {
    if (isBroughtIn) return null;
    const keepFixing = () => {
      velmora.track('ui.repair.continue');
      answer(message, t('chat.repairContinuePrompt'));
    };
    return <Chip onClick={keepFixing}>{t('chat.repairContinue')}</Chip>;
  }
  if (message.turnOutcome === 'error') return null;
  if (message.ask) {
    return (
      <>
        {[...new Set(message.ask.options)].map((option) => (
          <Chip key={option} className="ask" onClick={say(option)}>
            {option}
          </Chip>
        ))}
        {!briefed && (
          <Chip quiet title={t('brief.skipAskTitle')} onClick={say(t('brief.skipAsk'))}>
            {t('brief.skipAsk')}
          </Chip>
        )}
        <small>{t('ask.orType')}</small>
      </>
    );
  }
  if (message.brief?.status === 'draft' || actionWaits) return null;
  const [next] = parseNextChips(message.text).next;
  if (!next && isBroughtIn) return null;
  return (
    <Chip onClick={say(next ?? ti('onboarding.sugColorPrompt'))}>
      {next ?? ti('onboarding.sugColorLabel')}
    </Chip>
  );
}
