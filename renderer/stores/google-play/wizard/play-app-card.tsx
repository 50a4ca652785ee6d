import { useState } from 'react';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { useT } from '../../../ui/language/locale.ts';
import { PlayCreationCard } from '../../accounts/google/play-creation-card.tsx';
import { useWizard } from '../wizard-context.ts';

async function hasCreationTask(projectId: string): Promise<boolean> {
  const task = await velmora.playCreation(projectId).catch(() => null);
  return Boolean(task && task.status !== 'canceled' && task.status !== 'done');
}

/** Stands in for every step until Google Play knows the app. */
export function PlayAppCard() {
  const t = useT(releaseMessages);
  const { project, draft, readOnly, saving, autoFilling, accountMissing, set, attempt, loadWorkflow } =
    useWizard();
  const creation = useLoaded(project.id, () => hasCreationTask(project.id));
  const [requesting, setRequesting] = useState(false);
  const shared = draft.credential === 'shared';

  async function requestPlayApp() {
    set({ notice: '' });
    setRequesting(true);
    await attempt(async () => {
      const { existed, notified } = await velmora.requestPlayCreation(project.id, draft.credential);
      if (existed) {
        set({ notice: t('release.playApp.exists') });
        return loadWorkflow(true);
      }
      creation.replace(true);
      if (shared) set({ notice: t(notified ? 'release.playApp.notified' : 'release.playApp.notNotified') });
    });
    setRequesting(false);
  }

  const done = () => {
    set({ notice: '' });
    loadWorkflow(true);
  };
  const checking = creation.state === 'loading';
  return (
    <aside className="part narrow release-playapp" aria-label={t('release.playApp.title')}>
      {creation.value ? (
        <PlayCreationCard
          project={project}
          onDone={done}
          onStatus={(status) => {
            set({ playCreationStatus: status });
            if (status === 'canceled') creation.replace(false); // it can be asked for again
          }}
        />
      ) : (
        <>
          <p className="muted">
            {t('release.playApp.hint')} {t(shared ? 'release.playApp.hintShared' : 'release.playApp.hintOwn')}
          </p>
          {!readOnly && (
            <div className="acts">
              <Button
                look="primary"
                busy={requesting}
                disabled={saving || autoFilling || checking || accountMissing}
                onClick={requestPlayApp}
              >
                {t(`release.playApp.${requesting ? 'requesting' : checking ? 'checking' : 'request'}`)}
              </Button>
            </div>
          )}
        </>
      )}
    </aside>
  );
}
