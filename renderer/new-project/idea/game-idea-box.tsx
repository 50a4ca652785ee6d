import { Button } from '../../common/controls/button.tsx';
import { Chip } from '../../common/controls/choices.tsx';
import { useT } from '../../common/language/locale.ts';
import { gameMessages } from '../../messages/game/game-messages.ts';
import { gameGenres } from './examples.ts';
import { IdeaField } from './idea-field.tsx';
import { nameFromIdea } from './name-from-idea.ts';
import { isIdea, type Starter } from './starter.ts';

interface GameIdeaBoxProps {
  text: string;
  onText: (text: string) => void;
  onStart: (starter: Starter) => void;
}

export function GameIdeaBox({ text, onText, onStart }: GameIdeaBoxProps) {
  const t = useT(gameMessages);
  const start = (prompt: string) => {
    if (!isIdea(prompt)) return;
    onStart({ name: nameFromIdea(text, t('game.fallbackName')), prompt: prompt.trim(), mode: 'game' });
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
        <small>{t('game.hint')}</small>
        <Button look="primary" disabled={!isIdea(text)} onClick={() => start(text)}>
          {t('game.start')}
        </Button>
      </footer>
    </>
  );
}
