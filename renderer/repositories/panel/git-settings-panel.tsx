import './git-settings-panel.css';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { SpinnerLine } from '../../ui/controls/tide.tsx';
import { useT } from '../../ui/language/locale.ts';
import { ErrorNotice } from '../../ui/notices/notice.tsx';
import { LinkedRepository } from './linked-repository.tsx';
import { UnlinkedRepository } from './unlinked-repository.tsx';
import { useRepository } from './use-repository.ts';

export interface GitSettingsPanelProps {
  project: Pick<ProjectRecord, 'id' | 'source'>;
  isApp: boolean;
  /** After every action that has worked; `code` when it may have changed the project's files. */
  onChanged: (code: boolean) => void;
}

/** Links a project to a repository and keeps the two in step. Nothing of one project stays for the next. */
export const GitSettingsPanel = (props: GitSettingsPanelProps) => <Panel key={props.project.id} {...props} />;

function Panel({ project, isApp, onChanged }: GitSettingsPanelProps) {
  const t = useT(releaseMessages);
  const repo = useRepository(project.id, onChanged);
  const { value: state, error, reload } = repo.link;
  return (
    <fieldset className="git-panel" disabled={repo.busy}>
      {repo.link.state === 'loading' && <SpinnerLine>{t('git.loading')}</SpinnerLine>}
      <ErrorNotice
        error={error}
        action={!state && <LinkButton onClick={reload}>{t('git.refresh')}</LinkButton>}
      />
      {state?.linked === false && <UnlinkedRepository repo={repo} state={state} />}
      {state?.linked && (
        <LinkedRepository
          repo={repo}
          state={state}
          isApp={isApp}
          imported={project.source?.kind === 'publish'}
        />
      )}
    </fieldset>
  );
}
