import { ErrorNotice, Notice } from '../../ui/notices/notice.tsx';
import type { GitAction, Repository } from './use-repository.ts';

/** How the last action has ended, beside the controls that can have started it. */
export function GitNote({ repo: { note, lastAction }, of }: { repo: Repository; of: GitAction[] }) {
  if (!note || !lastAction || !of.includes(lastAction)) return null;
  if (!note.ok) return <ErrorNotice error={note.message} />;
  return (
    <Notice tone="success" live>
      {note.message}
    </Notice>
  );
}
