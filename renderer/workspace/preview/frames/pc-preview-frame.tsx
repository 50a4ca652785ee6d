import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { useT } from '../../../ui/language/locale.ts';
import { PageFrame } from './page-frame.tsx';
import { useBoxSize } from './use-box-size.ts';

const pcPreviewWidth = 1280;

/** The page as a desktop lays it out, shrunk to the pane and never stretched. */
export function PcPreviewFrame({ src }: { src: string }) {
  const t = useT(workspaceMessages);
  const { ref, width, height } = useBoxSize();
  const scale = Math.min(1, width / pcPreviewWidth);
  return (
    <div className="pc-wrap" ref={ref}>
      <PageFrame src={src} style={{ width: pcPreviewWidth, height: Math.max(200, height / scale), scale }} />
      {scale < 1 && (
        <span className="pc-scale" title={t('preview.pcScale')}>
          {Math.round(scale * 100)}%
        </span>
      )}
    </div>
  );
}
