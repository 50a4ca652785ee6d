import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Progress, type Step, Steps } from '../../../ui/lists/steps.tsx';
import { downloadNote, type RestoreProgressState, restorePercent, restoreStages } from './restore-steps.ts';

export function RestoreProgress({ prog }: { prog: RestoreProgressState }) {
  const t = useT(workspaceMessages);
  const notes: Partial<Record<RestoreProgressState['stage'], string>> = {
    download: downloadNote(prog),
    install: prog.packages
      ? t('cloudProjects.packages', { n: prog.packages })
      : t('cloudProjects.installHint'),
  };
  const current = restoreStages.indexOf(prog.stage);
  const steps = restoreStages.map((stage, at): Step => {
    const label = t(`cloudProjects.step.${stage}`);
    if (at === current) return { label, state: 'now', note: notes[stage] };
    return { label, state: at < current ? 'done' : 'waiting' };
  });
  return (
    <div className="restore-progress" role="status">
      <Progress value={restorePercent(prog) / 100} label={t('newProject.restoring')} />
      <Steps steps={steps} />
    </div>
  );
}
