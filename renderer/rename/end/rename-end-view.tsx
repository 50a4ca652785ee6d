import type { ReactNode } from 'react';
import { Button } from '../../common/controls/button.tsx';
import { onFirstClick } from '../../common/controls/input/first-click.ts';
import { useT } from '../../common/language/locale.ts';
import { renameMessages } from '../../messages/rename/rename-messages.ts';
import { Says } from '../../publishing/pieces/sign.tsx';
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
