import './idea-start.css';
import type { EndpointMode, ProjectRecord } from '../../../shared/records/project.ts';
import { turnMessages } from '../../messages/turn/turn-messages.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { Button } from '../../ui/controls/button.tsx';
import { Segments } from '../../ui/controls/choices.tsx';
import { Icon } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { AttachButton } from './attach-button.tsx';
import type { GameGenre } from './examples.ts';
import { GameIdeaBox } from './game-idea-box.tsx';
import { type Idea, isIdea } from './idea.ts';
import { IdeaField } from './idea-field.tsx';
import { nameFromIdea } from './name-from-idea.ts';
import { useIdeaDraft } from './use-idea-draft.ts';

const projectModes = [
  { value: 'web', key: 'newProject.modeWeb', icon: 'globe' },
  { value: 'app', key: 'newProject.modeApp', icon: 'phone' },
] as const;
const projectModesWithGame = [
  ...projectModes,
  { value: 'game', key: 'newProject.modeGame', icon: 'game' },
] as const;

export interface IdeaStartProps {
  mode: EndpointMode;
  onMode: (mode: EndpointMode) => void;
  /** Answers the product, once there is one. */
  onStart: (idea: Idea) => Promise<ProjectRecord | undefined>;
  /** The box begins with this genre's idea. */
  genre?: GameGenre;
  /** On the start page: games are offered too, and files can go along. */
  allModes?: boolean;
}

/** The box for one sentence. The sentence stays when the kind of product changes. */
export function IdeaStart({ mode, onMode, onStart, genre, allModes }: IdeaStartProps) {
  const t = useT(turnMessages);
  const word = useT(workspaceMessages);
  const { text, setText, files, setFiles, forget } = useIdeaDraft(genre);
  const modes = allModes ? projectModesWithGame : projectModes;
  const startWith = async (idea: Idea) => {
    if (await onStart({ ...idea, files })) forget();
  };
  const start = () => {
    const said = text.trim();
    if (isIdea(said))
      startWith({ name: nameFromIdea(said, t('idea.fallbackName')), said, prompt: said, mode });
  };
  const attach = <AttachButton files={files} onFiles={setFiles} />;
  return (
    <section className="idea" data-words="">
      <header>
        <b>{t('idea.title')}</b>
        {(allModes || mode !== 'game') && (
          <Segments
            label={t('idea.as')}
            choices={modes.map(({ key, ...choice }) => ({ ...choice, label: word(key) }))}
            value={mode}
            onChange={onMode}
          />
        )}
      </header>
      {mode === 'game' ? (
        <GameIdeaBox
          text={text}
          onText={setText}
          onStart={startWith}
          attached={files.length > 0 && attach}
          allModes={allModes}
        />
      ) : (
        <>
          <IdeaField
            key={mode}
            placeholder={t(mode === 'app' ? 'idea.placeholderApp' : 'idea.placeholderWeb')}
            text={text}
            onText={setText}
            onEnter={start}
          />
          <footer>
            {(allModes || files.length > 0) && attach}
            <small>{allModes ? word('start.hint') : t('idea.hint')}</small>
            <Button look="primary" disabled={!isIdea(text)} onClick={start}>
              {t('idea.start')}
              {allModes && <Icon name="arrow" />}
            </Button>
          </footer>
        </>
      )}
    </section>
  );
}
