import './workspace.css';
import { classes } from '../common/controls/classes.ts';
import { useStore } from '../common/store.ts';
import { ChatColumn } from './chat/chat-column.tsx';
import { EmptyStart } from './empty-start.tsx';
import { Overlays, useWelcomeShown } from './overlays.tsx';
import { usePaneLayout } from './preview/pane-layout.ts';
import { PreviewPane } from './preview/preview-pane.tsx';
import { Sidebar } from './sidebar/sidebar.tsx';
import { products, showStart } from './state/products.ts';

/** Sidebar, conversation and product, divided by hairlines and hung from one horizon. */
export function Workspace() {
  const isStart = useStore(products, showStart);
  const { className, columns } = usePaneLayout();
  return (
    <>
      <div
        className={classes('layout', isStart ? 'start' : className)}
        style={isStart ? undefined : { gridTemplateColumns: columns }}
        inert={useWelcomeShown()}
      >
        <Sidebar />
        {isStart && <EmptyStart />}
        {!isStart && <ChatColumn />}
        {!isStart && <PreviewPane />}
      </div>
      <Overlays />
    </>
  );
}
