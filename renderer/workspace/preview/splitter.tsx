import { type KeyboardEvent, type PointerEvent, useState } from 'react';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { classes } from '../../ui/controls/classes.ts';
import { useT } from '../../ui/language/locale.ts';
import { keepWidth, resetWidth, resizePreview } from './pane-layout.ts';
import { limitPreviewWidth, minPreviewWidth, type PaneShape } from './pane-widths.ts';

const nudges: Record<string, number> = { ArrowLeft: 24, ArrowRight: -24 };

/** The line between chat and pane: dragged, or moved with the arrow keys. */
export function Splitter({ previewWidth, chatHidden, folded }: PaneShape) {
  const t = useT(workspaceMessages);
  /** While it is held: the pointer's place plus the width, a sum that dragging keeps. */
  const [grip, setGrip] = useState<number>();

  const take = (event: PointerEvent) => {
    if (event.button !== 0) return;
    event.preventDefault();
    event.currentTarget.setPointerCapture(event.pointerId);
    setGrip(event.clientX + previewWidth);
  };
  const release = () => {
    setGrip(undefined);
    keepWidth();
  };
  const press = (event: KeyboardEvent) => {
    const nudge = nudges[event.key];
    if (event.key === 'Home') resetWidth();
    if (!nudge) return;
    resizePreview(previewWidth + nudge);
    keepWidth();
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule can't be moved
    <div
      className={classes('splitter', grip !== undefined && 'held')}
      role="separator"
      aria-orientation="vertical"
      aria-label={t('splitter.title')}
      aria-valuenow={previewWidth}
      aria-valuemin={minPreviewWidth}
      aria-valuemax={limitPreviewWidth(window.innerWidth, window.innerWidth)}
      title={t('splitter.title')}
      tabIndex={0}
      inert={chatHidden || folded}
      onPointerDown={take}
      onPointerMove={(event) => grip !== undefined && resizePreview(grip - event.clientX)}
      onLostPointerCapture={release}
      onDoubleClick={resetWidth}
      onKeyDown={press}
    />
  );
}
