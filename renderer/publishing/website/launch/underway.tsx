import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Working } from '../../../ui/controls/tide.tsx';
import { uploadInfoText } from '../../../ui/labels/upload-size.ts';
import { useT } from '../../../ui/language/locale.ts';
import { isRunning } from '../publish-progress.ts';
import type { Told } from './launch-words.ts';

export function Underway({ publish: { progress }, words }: Told) {
  const t = useT(releaseMessages);
  return (
    <section>
      <h2>
        <Working />
        {words.title}
      </h2>
      <p>
        <time>{words.text}</time>
      </p>
      {isRunning(progress) && progress.phase === 'uploading' && progress.files !== undefined && (
        <small className="faint">{uploadInfoText(t, progress)}</small>
      )}
    </section>
  );
}
