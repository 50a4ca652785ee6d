import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Working } from '../../../ui/controls/tide.tsx';
import { uploadInfoText } from '../../../ui/labels/upload-size.ts';
import { useT } from '../../../ui/language/locale.ts';
import { isRunning, phaseLabel } from '../publish-progress.ts';
import { useLaunchWords } from './launch-words.ts';
import type { Launch } from './use-launch.ts';

export function Underway({ publish: { progress } }: Launch) {
  const t = useT(releaseMessages);
  const words = useLaunchWords();
  return (
    <section>
      <h2>
        <Working />
        {phaseLabel(t, progress?.phase ?? 'packing')}
      </h2>
      <p>
        <time>{words.clock(progress)}</time>
      </p>
      {isRunning(progress) && progress.phase === 'uploading' && progress.files !== undefined && (
        <small className="faint">{uploadInfoText(t, progress)}</small>
      )}
    </section>
  );
}
