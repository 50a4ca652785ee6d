import './preview-pane.css';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { turnMessages } from '../../messages/turn/turn-messages.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { useT } from '../../ui/language/locale.ts';
import { EscapeCloser } from '../../ui/modal/escape-closer.tsx';
import { BoardPlace } from '../builds/board-place.tsx';
import { useBoardShown } from '../builds/open-board.ts';
import { useSelectedEndpoint } from '../state/products.ts';
import { EndpointPreview } from './endpoint-preview.tsx';
import { PreviewScene } from './loading/preview-states.tsx';
import { setPreviewFull, usePaneLayout } from './pane-layout.ts';
import type { PaneShape } from './pane-widths.ts';
import { expandPreview, togglePreview } from './preview-actions.ts';
import { Splitter } from './splitter.tsx';
import { ChatToggleButton, ToolButton } from './toolbar/preview-toolbar.tsx';

/** The last two columns of the workspace: the splitter, and the product alive beside the chat. */
export function PreviewPane() {
  const layout = usePaneLayout();
  const project = useSelectedEndpoint();
  const isBoard = useBoardShown() && project;
  return (
    <>
      <Splitter {...layout} />
      {isBoard ? (
        <BoardPlace key={project.id} project={project} />
      ) : (
        <Preview project={project} {...layout} />
      )}
    </>
  );
}

function Preview({ project, full, folded }: PaneShape & { project?: ProjectRecord }) {
  return (
    <section className="preview" data-hint={folded ? undefined : 'preview'}>
      {full && <EscapeCloser onClose={() => setPreviewFull(false)} />}
      {folded && <PreviewRail />}
      {!project && <NothingSelected />}
      {project && !folded && <EndpointPreview key={project.id} project={project} />}
    </section>
  );
}

/** All that is left of the pane while the preview is stopped. */
function PreviewRail() {
  const t = useT(turnMessages);
  return (
    <div className="preview-rail">
      <ToolButton icon="play" title={t('toolbar.start')} onClick={togglePreview} />
      <ToolButton icon="showPreview" title={t('toolbar.previewShow')} onClick={expandPreview} />
    </div>
  );
}

function NothingSelected() {
  const t = useT(workspaceMessages);
  return (
    <>
      <div className="preview-head">
        <ChatToggleButton />
        <b>{t('preview.title')}</b>
      </div>
      <PreviewScene boat={{}}>
        <p>{t('preview.emptyNone')}</p>
      </PreviewScene>
    </>
  );
}
