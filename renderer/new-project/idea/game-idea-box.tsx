import type { ReactNode } from 'react';
import { gameMessages } from '../../messages/game/game-messages.ts';
import { Button } from '../../ui/controls/button.tsx';
import { Chip } from '../../ui/controls/choices.tsx';
import { Icon } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { useStore } from '../../ui/store.ts';
import { openLogin } from '../../workspace/state/dialogs.ts';
import { isSignedIn, session } from '../../workspace/state/session.ts';
import { appendInspirationRefs } from '../inspire/append-refs.ts';
import { useInspiration } from '../inspire/inspiration.ts';
import { LazyInspirationPanel } from '../inspire/lazy-panel.tsx';
import { gameGenres } from './examples.ts';
import { type Idea, isIdea } from './idea.ts';
import { IdeaField } from './idea-field.tsx';
import { nameFromIdea } from './name-from-idea.ts';

interface GameIdeaBoxProps {
  text: string;
  onText: (text: string) => void;
  onStart: (idea: Idea) => void;
  /** The files that were chosen for another kind of product, and go along. */
  attached?: ReactNode;
  /** On the start page, where the button has an arrow for every kind of product. */
  allModes?: boolean;
}

export function GameIdeaBox({ text, onText, onStart, attached, allModes }: GameIdeaBoxProps) {
  const t = useT(gameMessages);
  const loggedIn = useStore(session, isSignedIn);
  const { inspire, find, toggle, picked, reset } = useInspiration();
  const start = (prompt: string) => {
    if (!isIdea(prompt)) return;
    const said = text.trim();
    onStart({ name: nameFromIdea(said, t('game.fallbackName')), said, prompt: prompt.trim(), mode: 'game' });
  };
  const addLine = (line: string) => onText(text.trim() ? `${text.trimEnd()}\n${line}` : line);
  return (
    <>
      <IdeaField
        placeholder={t('game.placeholder')}
        text={text}
        onText={onText}
        onEnter={() => start(text)}
      />
      <fieldset className="genres" aria-label={t('game.genres')}>
        {gameGenres.map((genre) => (
          <Chip key={genre} onClick={() => addLine(t(`game.genreIdea.${genre}`))}>
            {t(`game.genre.${genre}`)}
          </Chip>
        ))}
      </fieldset>
      <footer>
        {attached}
        <small>{t('game.hint')}</small>
        <Button
          look="ghost"
          icon="search"
          title={t(loggedIn ? 'game.inspireTitle' : 'game.inspireLogin')}
          disabled={!isIdea(text) || !loggedIn || inspire.status === 'loading'}
          onClick={() => find(text.trim(), 'game')}
        >
          {t('game.inspire')}
        </Button>
        <Button
          look={inspire.status === 'done' ? 'plain' : 'primary'}
          disabled={!isIdea(text)}
          onClick={() => start(text)}
        >
          {t('game.start')}
          {allModes && <Icon name="arrow" />}
        </Button>
      </footer>
      <LazyInspirationPanel
        state={inspire}
        busy={!isIdea(text)}
        needLogin={!loggedIn}
        onToggle={toggle}
        onUse={() => start(appendInspirationRefs(text.trim(), picked()))}
        onSkip={() => start(text)}
        onClose={reset}
        onLogin={() => {
          reset();
          openLogin();
        }}
        onResearch={(keyword) => find(keyword, 'game')}
      />
    </>
  );
}
