import './fixes.css';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { useT } from '../../ui/language/locale.ts';

const mostShown = 8;

/** The files that taking a turn back would restore. */
export function RestoredFiles({ files }: { files: readonly string[] }) {
  const t = useT(publishMessages);
  return (
    <ul className="pubb-restored">
      {files.slice(0, mostShown).map((file) => (
        <li key={file}>
          <code>{file}</code>
        </li>
      ))}
      {files.length > mostShown && (
        <li>{t('pubb.guard.turnConfirmMore', { n: files.length - mostShown })}</li>
      )}
    </ul>
  );
}
