import { stepsAt } from '../../../../shared/release/steps.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Progress, Steps } from '../../../ui/lists/steps.tsx';
import { downloadNote, type RestoreProgressState, restorePercent, restoreStages } from './restore-steps.ts';

export function RestoreProgress({ prog }: { prog: RestoreProgressState }) {
  const t = useT(workspaceMessages);
  const notes: Partial<Record<RestoreProgressState['stage'], string>> = {
    download: downloadNote(prog),
    install: prog.packages
      ? t('cloudProjects.packages', { n: prog.packages })
      : t('cloudProjects.installHint'),
  };
  const steps = stepsAt(restoreStages, restoreStages.indexOf(prog.stage)).map(({ key, state }) => ({
    label: t(`cloudProjects.step.${key}`),
    state,
    note: state === 'now' && notes[key],
  }));
  return (
    <div className="restore-progress" role="status">
      <Progress value={restorePercent(prog) / 100} label={t('newProject.restoring')} />
      <Steps steps={steps} />
    </div>
  );
}
