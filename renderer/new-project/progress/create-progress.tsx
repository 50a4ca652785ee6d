import './create-progress.css';
import { useState } from 'react';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { Slip } from '../../ui/boat/slip.tsx';
import { Working } from '../../ui/controls/tide.tsx';
import { useSecondTick } from '../../ui/hooks/time/use-second-tick.ts';
import { Icon } from '../../ui/icons/icon.tsx';
import { webFrameworkLabels } from '../../ui/labels/frameworks.ts';
import { useT } from '../../ui/language/locale.ts';
import { KindTag } from '../../ui/lists/marks.tsx';
import { StopButton } from '../../ui/stopping/stop-button.tsx';
import { CreateLog } from './create-log.tsx';
import { adoptStages, type CreateStage, createStages, type Progress, percentAt } from './create-stages.ts';
import type { Creation } from './use-creation.ts';

export const titleKeys = {
  web: 'newProject.titleWeb',
  app: 'newProject.titleApp',
  game: 'newProject.titleGame',
} as const;

/** Two clocks follow each other here, and what was reached stays reached. */
function useHighest(value: number): number {
  const [highest, setHighest] = useState(value);
  if (value > highest) setHighest(value);
  return Math.max(value, highest);
}

interface CreateProgressProps {
  creation: Creation;
  progress: Progress;
  onStop: () => void;
}

/** A new product takes shape: the horizon fills, and the boat grows with it. */
export function CreateProgress({ creation, progress, onStop }: CreateProgressProps) {
  const t = useT(workspaceMessages);
  const [startedAt] = useState(Date.now);
  useSecondTick();
  const now = Date.now();
  const percent = useHighest(percentAt(now, progress));
  const { title, mode } = creation;
  return (
    <div className="making">
      <Slip percent={percent} label={t('newProject.creatingBtn')}>
        <KindTag kind={mode}>{t(titleKeys[mode])}</KindTag>
        <h1>{title}</h1>
      </Slip>
      <section role="status">
        <ol>
          {createStages.map((stage) => (
            <StageRow key={stage} stage={stage} progress={progress} creation={creation} percent={percent} />
          ))}
        </ol>
      </section>
      <footer>
        <CreateLog log={progress.log} />
        <time>{t('create.elapsed', { s: Math.round((now - startedAt) / 1000) })}</time>
        <StopButton onStop={onStop} disabled={progress.stage === 'open'} />
      </footer>
    </div>
  );
}

const marks = { done: <Icon name="tick" />, now: <Working />, later: <i className="tide" /> };

function StageRow({
  stage,
  progress,
  creation,
  percent,
}: {
  stage: CreateStage;
  progress: Progress;
  creation: Creation;
  percent: number;
}) {
  const t = useT(workspaceMessages);
  const ahead = createStages.indexOf(stage) - createStages.indexOf(progress.stage);
  const state = ahead === 0 ? 'now' : ahead < 0 ? 'done' : 'later';
  const isInstall = stage === 'install';
  const { packages, framework } = progress;
  const { adopting, mode } = creation;
  const hint = () => {
    if (adopting && stage === 'template' && framework)
      return t('adopt.detected', { framework: webFrameworkLabels[framework] ?? framework });
    if (state !== 'now') return undefined;
    if (isInstall)
      return t(mode === 'app' && !adopting ? 'create.hint.installApp' : 'cloudProjects.installHint');
    return adopting ? undefined : t(`create.hint.${stage}`);
  };
  const note = hint();
  const count = () => {
    if (state !== 'now') return undefined;
    if (isInstall) return packages && `${packages.added} / ${packages.total}`;
    return adopting || progress.fetched === undefined ? undefined : `${Math.round(percent)}%`;
  };
  return (
    <li className={state} aria-current={state === 'now' ? 'step' : undefined}>
      <span className="mark">{marks[state]}</span>
      <b>{t(adopting ? `adopt.step.${adoptStages[stage]}` : `create.step.${stage}`)}</b>
      {note && <small>{note}</small>}
      <small className="count" aria-hidden="true">
        {count()}
      </small>
    </li>
  );
}
