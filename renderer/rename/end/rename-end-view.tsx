import type { ReactNode } from 'react';
import { renameMessages } from '../../messages/rename/rename-messages.ts';
import { Button } from '../../ui/controls/button.tsx';
import { onFirstClick } from '../../ui/controls/input/first-click.ts';
import { useT } from '../../ui/language/locale.ts';
import { Says } from '../../ui/signs/sign.tsx';
import type { RenameJob } from '../job/rename-job.ts';
import { RenameFindOldName } from './rename-find-old-name.tsx';

interface RenameEndViewProps {
  job: RenameJob;
  screenshots: ReactNode;
  finish(): void;
}

export function RenameEndView({ job, screenshots, finish }: RenameEndViewProps) {
  const t = useT(renameMessages);
  return (
    <div className="rename-phase">
      <Says sign="passed" title={t(job.st.code?.s === 'ok' ? 'rename.end' : 'rename.endNoCode')} />
      {screenshots}
      <RenameFindOldName job={job} />
      {job.play && <p className="muted">{t('rename.android')}</p>}
      <footer className="modal-actions">
        <Button look="primary" onClick={onFirstClick(finish)}>
          {t('rename.finish')}
        </Button>
      </footer>
    </div>
  );
}
