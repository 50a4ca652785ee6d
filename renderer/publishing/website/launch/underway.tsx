import { Working } from '../../../common/controls/tide.tsx';
import { useT } from '../../../common/language/locale.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { uploadInfoText } from '../../pieces/upload-size.ts';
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
