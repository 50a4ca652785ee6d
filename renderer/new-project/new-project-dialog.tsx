import './new-project-dialog.css';
import { useEffect, useState } from 'react';
import type { EndpointMode } from '../../shared/records/project.ts';
import { gameMessages } from '../messages/game/game-messages.ts';
import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';
import { velmora } from '../ui/bridge.ts';
import { classes } from '../ui/controls/classes.ts';
import { UserError } from '../ui/errors/friendly-error.ts';
import { useDropZone } from '../ui/hooks/use-drop-zone.ts';
import { useLocale, useT } from '../ui/language/locale.ts';
import { Modal } from '../ui/modal/modal.tsx';
import { CloudLink, type InCloud } from './form/cloud-link.tsx';
import { formRoute, templateRoute } from './form/create-route.ts';
import { MoreWays } from './form/more-ways.tsx';
import {
  freshForm,
  isFolderOrArchive,
  languagesFor,
  type ProjectForm,
  withFolder,
  withMigration,
  withMode,
} from './form/project-form.ts';
import { dropHandoff, peekHandoff } from './handoff.ts';
import { ExampleGrid } from './idea/example-grid.tsx';
import { type GameGenre, gameSamples, onboardingExamples, startExamples } from './idea/examples.ts';
import type { Idea } from './idea/idea.ts';
import { IdeaStart } from './idea/idea-start.tsx';
import { CreateFailure } from './progress/create-log.tsx';
import { CreateProgress, titleKeys } from './progress/create-progress.tsx';
import { type OnCreated, useCreation } from './progress/use-creation.ts';

export interface NewProjectDialogProps {
  onCreated: OnCreated;
  onClose?: () => void;
  /** Words for newcomers. */
  showExamples?: boolean;
  initialMode?: EndpointMode;
  genre?: GameGenre;
  /** Drawn in the start page instead of over the workspace. */
  inline?: boolean;
  inCloud?: InCloud;
  /** Offered when a chosen folder turns out to hold a finished product. */
  onPublishFolder?: (folder: string) => void;
}

/** Every way to a new product. While one is made the fields are only hidden: a failure finds them as they were. */
export function NewProjectDialog(props: NewProjectDialogProps) {
  const { onCreated, onClose, showExamples, initialMode = 'web', genre, inline } = props;
  const t = useT(workspaceMessages);
  const locale = useLocale();
  const [handed] = useState(peekHandoff().migrate);
  useEffect(() => dropHandoff('migrate'), []);
  const [form, setForm] = useState(() => withMigration(freshForm(initialMode, locale), handed));
  // The start page outlives a change of language, and its folded form decides what an example speaks.
  useEffect(() => setForm((now) => ({ ...now, ...languagesFor(locale) })), [locale]);
  const [moreWays, setMoreWays] = useState(handed !== undefined);
  const [triedForm, setTriedForm] = useState(false);
  const { create, stop, running, progress, error, clearError } = useCreation(onCreated);

  const start = (idea?: Idea) =>
    create(() => {
      setTriedForm(!idea);
      return idea ? templateRoute(form, idea) : formRoute(form);
    });
  const refuse = (reason: string) =>
    create(() => {
      setTriedForm(false);
      throw new UserError(reason);
    });

  /** A failure is about the form as it was. */
  const change = (fields: Partial<ProjectForm>) => {
    clearError();
    setForm((now) => ({ ...now, ...fields }));
  };

  const { dropping, handlers } = useDropZone(([file]) => {
    if (!file || running || form.mode === 'game') return;
    const path = velmora.pathForFile(file);
    if (!path) return refuse(t('newProject.dropNoPath'));
    if (!isFolderOrArchive(file)) return refuse(t('newProject.dropNotFolder'));
    setMoreWays(true);
    change(withFolder(form, path));
  });

  const failure = <CreateFailure error={error} progress={progress} />;
  const content = (
    <>
      <div className={classes('new-project', form.mode, dropping && 'dragging')} hidden={Boolean(running)}>
        <IdeaStart
          mode={form.mode}
          onMode={(mode) => change(withMode(form, mode))}
          onStart={start}
          genre={genre}
          allModes={inline}
        />
        {!triedForm && failure}
        <Examples {...props} mode={form.mode} onStart={start} />
        {form.mode !== 'game' && (
          <MoreWays
            form={form}
            change={change}
            onPublishFolder={props.onPublishFolder}
            open={moreWays}
            onOpen={setMoreWays}
            guided={showExamples}
            onCreate={() => start()}
            failure={triedForm && failure}
          />
        )}
        {props.inCloud && <CloudLink {...props.inCloud} />}
      </div>
      {running && <CreateProgress creation={running} progress={progress} onStop={stop} />}
    </>
  );
  // Events of the dialog and its backdrop travel up to here, although they are drawn elsewhere.
  return (
    <div className={inline ? 'start-inline' : 'drop-catcher'} {...handlers}>
      {inline ? (
        content
      ) : (
        <Modal
          title={t(titleKeys[running?.mode ?? form.mode])}
          className="creation-dialog hanging"
          onClose={running ? undefined : onClose}
        >
          {content}
        </Modal>
      )}
    </div>
  );
}

interface ExamplesProps extends Pick<NewProjectDialogProps, 'inline' | 'showExamples'> {
  mode: EndpointMode;
  onStart: (idea: Idea) => void;
}

function Examples({ mode, inline, showExamples, onStart }: ExamplesProps) {
  const t = useT(workspaceMessages);
  const game = useT(gameMessages);
  if (mode === 'game')
    return <ExampleGrid title={game('game.samples')} examples={gameSamples()} onStart={onStart} />;
  if (inline)
    return (
      <ExampleGrid
        title={t('start.examples')}
        examples={startExamples(t('newProject.modeGame'))}
        onStart={onStart}
      />
    );
  const title = t(showExamples ? 'newProject.examplesGuided' : 'newProject.examplesOr');
  return <ExampleGrid title={title} examples={onboardingExamples()} onStart={onStart} />;
}
