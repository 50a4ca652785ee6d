import type { EndpointMode } from '../../../../shared/records/project.ts';
import { gameMessages } from '../../../messages/game/game-messages.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { gameGenres, onboardingExamples } from '../../../new-project/idea/examples.ts';
import { Chip } from '../../../ui/controls/choices.tsx';
import { currentT, useT } from '../../../ui/language/locale.ts';
import { useStore } from '../../../ui/store.ts';
import { sendMessage } from '../../sending/send-message.ts';
import { chat } from '../../state/chat.ts';
import { useBusy } from '../../state/turns.ts';
import { moored, PreviewScene } from './preview-states.tsx';

const emptyKeys = { web: 'preview.emptyWeb', app: 'preview.emptyApp', game: 'preview.emptyGame' } as const;

function ideasFor(mode: EndpointMode): { title: string; prompt: string }[] {
  if (mode === 'game') {
    const t = currentT(gameMessages);
    return gameGenres.map((id) => ({ title: t(`game.genre.${id}`), prompt: t(`game.genreIdea.${id}`) }));
  }
  return onboardingExamples().filter((example) => example.mode === mode);
}

/** The preview is stopped. Before the first message the boat is still a plan, and ideas are offered. */
export function PreviewEmpty({ mode }: { mode: EndpointMode }) {
  const t = useT(workspaceMessages);
  const isNew = useStore(chat, ({ messages }) => messages.length === 0);
  const busy = useBusy();
  return (
    <PreviewScene boat={isNew ? {} : moored}>
      <b>{t(emptyKeys[mode])}</b>
      {isNew && (
        <>
          <p>{t('preview.emptyTry')}</p>
          <div className="ways">
            {ideasFor(mode).map(({ title, prompt }) => (
              <Chip key={title} disabled={busy} onClick={() => sendMessage(prompt)}>
                {title}
              </Chip>
            ))}
          </div>
        </>
      )}
    </PreviewScene>
  );
}
