import { endpointMode } from '../../../../shared/products/products.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { useStore } from '../../../ui/store.ts';
import { searchIdeas, useCanSearchIdeas } from '../../ideas/idea-search.ts';
import { openLogin } from '../../state/dialogs.ts';
import { useSelectedEndpoint } from '../../state/products.ts';
import { isSignedIn, session } from '../../state/session.ts';

const examples = { web: 'chat.exampleWeb', app: 'chat.exampleApp', game: 'chat.exampleGame' } as const;

/** Tova's first words in a chat without messages. */
export function Greeting() {
  const t = useT(workspaceMessages);
  const selected = useSelectedEndpoint();
  const signedIn = useStore(session, isSignedIn);
  const canSearch = useCanSearchIdeas();
  if (!selected || selected.source?.kind === 'publish') {
    const words = selected ? t('chat.readyPublish', { name: selected.name }) : t('chat.firstStep');
    return <article className="msg assistant greeting">{words}</article>;
  }
  return (
    <article className="msg assistant greeting">
      {t('chat.ready', { name: selected.name, example: t(examples[endpointMode(selected)]) })}
      {signedIn ? (
        <p>
          {t('chat.readyRefs')}{' '}
          <LinkButton disabled={!canSearch} onClick={() => searchIdeas(selected.name)}>
            {t('chat.findSimilar', { name: selected.name })}
          </LinkButton>
        </p>
      ) : (
        <p>
          {t('chat.readyRefsLogin')} <LinkButton onClick={openLogin}>{t('common.login')}</LinkButton>
        </p>
      )}
    </article>
  );
}
