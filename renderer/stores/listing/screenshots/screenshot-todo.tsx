import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { leastScreenshots, mostScreenshots } from './capture-shots.ts';
import { SimulatorShotsButton } from './simulator-shots-button.tsx';

interface ScreenshotTodoProps {
  projectId: string;
  have: number;
  disabled: boolean;
  onSim: (dataUrls: string[]) => Promise<unknown>;
  onUpload: () => void;
}

export function ScreenshotTodo({ projectId, have, disabled, onSim, onUpload }: ScreenshotTodoProps) {
  const t = useT(releaseMessages);
  if (have >= leastScreenshots) return t('release.shotsTodo.done', { n: have });
  return (
    <div className="acts">
      {have ? t('release.shotsTodo.more', { n: leastScreenshots - have }) : t('release.shotsTodo.need')}
      <SimulatorShotsButton
        projectId={projectId}
        max={mostScreenshots - have}
        disabled={disabled}
        onUse={onSim}
      />
      <Button size="small" disabled={disabled} onClick={onUpload}>
        {t('release.uploadScreenshots')}
      </Button>
    </div>
  );
}
