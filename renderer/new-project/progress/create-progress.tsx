import './create-progress.css';
import { useState } from 'react';
import { Hull } from '../../common/boat/hull.tsx';
import { Working } from '../../common/controls/tide.tsx';
import { useSecondTick } from '../../common/hooks/time/use-second-tick.ts';
import { Icon } from '../../common/icons/icon.tsx';
import { webFrameworkLabels } from '../../common/labels/frameworks.ts';
import { useT } from '../../common/language/locale.ts';
import { KindTag } from '../../common/lists/marks.tsx';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { CreateLog } from './create-log.tsx';
import {
  adoptPercent,
  adoptStages,
  type CreateStage,
  createPercent,
  createStages,
  hullShares,
  type Progress,
} from './create-stages.ts';
import { StopButton } from './stop-button.tsx';
import type { Creation } from './use-creation.ts';

export const titleKeys = {
  web: 'newProject.titleWeb',
  app: 'newProject.titleApp',
  game: 'newProject.titleGame',
} as const;

function useElapsed(): number {
  const [since] = useState(Date.now);
  useSecondTick();
  return Date.now() - since;
}

interface CreateProgressProps {
  creation: Creation;
  progress: Progress;
  onStop: () => void;
}

/** A new product takes shape: the horizon fills, and the boat grows with it. */
export function CreateProgress({ creation, progress, onStop }: CreateProgressProps) {
  const t = useT(workspaceMessages);
  const elapsed = useElapsed();
  const percent = creation.adopting ? adoptPercent(progress) : createPercent(progress, elapsed);
  const { name, mode, said } = creation;
  return (
    <div className="making">
      <header>
        <div>
          <KindTag kind={mode}>{t(titleKeys[mode])}</KindTag>
          <h1>{name}</h1>
          {said && (
            <div className="said">
              <p>{said}</p>
            </div>
          )}
        </div>
        <Hull {...hullShares(percent)} />
      </header>
      <section role="status">
        <div
          className="done-so-far"
          role="progressbar"
          aria-label={t('newProject.creatingBtn')}
          aria-valuenow={percent}
          style={{ '--value': percent / 100 }}
        />
        <ol>
          {createStages.map((stage) => (
            <StageRow key={stage} stage={stage} progress={progress} creation={creation} />
          ))}
        </ol>
      </section>
      <footer>
        <CreateLog log={progress.log} />
        <time>{t('create.elapsed', { s: Math.round(elapsed / 1000) })}</time>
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
}: {
  stage: CreateStage;
  progress: Progress;
  creation: Creation;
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
    if (adopting) return isInstall ? t('cloudProjects.installHint') : undefined;
    return t(isInstall && mode === 'app' ? 'create.hint.installApp' : `create.hint.${stage}`);
  };
  const note = hint();
  return (
    <li className={state} aria-current={state === 'now' ? 'step' : undefined}>
      <span className="mark">{marks[state]}</span>
      <b>{t(adopting ? `adopt.step.${adoptStages[stage]}` : `create.step.${stage}`)}</b>
      {note && <small>{note}</small>}
      {isInstall && packages && (
        <small className="count" aria-hidden="true">{`${packages.added} / ${packages.total}`}</small>
      )}
    </li>
  );
}
