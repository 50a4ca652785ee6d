import { focusComposer } from '../../sending/focus-composer.ts';
import { changeEndpoint, endpoint } from '../../state/endpoint.ts';
import type { PageMessage } from './page-messages.ts';
import { withError } from './preview-errors.ts';
import { tellPage } from './preview-frame.ts';

/** Keeps what the page tells of itself: where it is, what went wrong, what was pointed at. */
export function followPage(message: PageMessage): void {
  const now = endpoint.get();
  if (!now) return;
  const { projectId, picking } = now;
  if (message.type === 'error') {
    const previewErrors = withError(now.previewErrors, message.error);
    if (previewErrors !== now.previewErrors) changeEndpoint(projectId, { previewErrors });
  } else if (message.type === 'tova:nav') {
    if (message.path !== now.framePath) changeEndpoint(projectId, { framePath: message.path });
    // A page that has loaded anew has forgotten it.
    if (picking) tellPage({ type: 'tova:pick', on: true });
  } else if (picking && message.type === 'tova:pick-cancel') {
    changeEndpoint(projectId, { picking: false });
  } else if (picking && message.type === 'tova:picked') {
    changeEndpoint(projectId, { picking: false, pickedElement: message.element });
    focusComposer();
  }
}
