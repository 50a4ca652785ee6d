import { lazy, Suspense, useEffect } from 'react';
import { DeleteUndoToast } from '../../trash/delete-undo-toast.tsx';
import { onProjectRestored } from '../../trash/restore-deleted-project.ts';
import { patch, useStore } from '../../ui/store.ts';
import { useInCloud } from '../cloud/restore/restorable.ts';
import { cloud } from '../state/cloud.ts';
import { dialogs } from '../state/dialogs.ts';
import { isSignedIn, session } from '../state/session.ts';
import { openNewProject } from './open-new-project.ts';

const NewProjectChooser = lazy(async () => ({
  default: (await import('../../new-project/new-project-chooser.tsx')).NewProjectChooser,
}));
const MakeAppDialog = lazy(async () => ({
  default: (await import('../../new-project/make-app-dialog.tsx')).MakeAppDialog,
}));
const TrashDialog = lazy(async () => ({
  default: (await import('../../trash/trash-dialog.tsx')).TrashDialog,
}));

const hideUndo = () => patch(dialogs, { lastDeleted: undefined });

/** Where products come from and come back. */
export function ProductDialogs() {
  const { chooser, makeAppFor, trash, lastDeleted } = useStore(dialogs);
  const isPublished = useStore(cloud, ({ cloudStatus }) =>
    Boolean(makeAppFor && cloudStatus[makeAppFor.id]?.url),
  );
  const loggedIn = useStore(session, isSignedIn);
  const inCloud = useInCloud();
  useEffect(() => onProjectRestored(openNewProject), []);
  return (
    <>
      <Suspense>
        {makeAppFor && (
          <MakeAppDialog
            web={makeAppFor}
            published={isPublished}
            onClose={() => patch(dialogs, { makeAppFor: undefined })}
            onCreated={openNewProject}
          />
        )}
        {chooser && (
          <NewProjectChooser
            loggedIn={loggedIn}
            inCloud={inCloud}
            showExamples={chooser === 'guided'}
            onClose={() => patch(dialogs, { chooser: undefined })}
            onCreated={openNewProject}
          />
        )}
        {trash && <TrashDialog onClose={() => patch(dialogs, { trash: false })} />}
      </Suspense>
      {lastDeleted && <DeleteUndoToast key={lastDeleted.id} last={lastDeleted} hide={hideUndo} />}
    </>
  );
}
