import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { currentT } from '../../../ui/language/locale.ts';
import { focusComposer } from '../../sending/focus-composer.ts';
import { changeEndpoint, type EndpointState, endpoint, type PreviewError } from '../../state/endpoint.ts';
import type { PageMessage } from './page-messages.ts';
import { withError } from './preview-errors.ts';
import { tellPage } from './preview-frame.ts';

/** When the last error was told: a page that was opened later has none of them, or says so itself. */
let erredAt = 0;

/** Keeps what the page tells of itself: where it is, what went wrong, what was pointed at. */
export function followPage(message: PageMessage): void {
  const now = endpoint.get();
  if (!now) return;
  const { projectId, framePath: path, picking } = now;
  if (message.type === 'error') {
    noteError(now, message.error);
  } else if (message.type === 'tova:refused') {
    const { status } = message;
    const text = currentT(workspaceMessages)('preview.errRefused', { status });
    noteError(now, { path, kind: 'refused', message: text });
  } else if (message.type === 'tova:no-front-page') {
    changeEndpoint(projectId, { hasNoFrontPage: true });
  } else if (message.type === 'tova:opened') {
    if (now.hasNoFrontPage) changeEndpoint(projectId, { hasNoFrontPage: undefined });
    if (erredAt < Date.now() - message.age) changeEndpoint(projectId, { previewErrors: [] });
  } else if (message.type === 'tova:nav') {
    if (message.path !== path) changeEndpoint(projectId, { framePath: message.path });
    // A page that has loaded anew has forgotten it.
    if (picking) tellPage({ type: 'tova:pick', on: true });
  } else if (picking && message.type === 'tova:pick-cancel') {
    changeEndpoint(projectId, { picking: false });
  } else if (picking && message.type === 'tova:picked') {
    changeEndpoint(projectId, { picking: false, pickedElement: message.element });
    focusComposer();
  }
}

function noteError({ projectId, previewErrors: known }: EndpointState, error: PreviewError): void {
  erredAt = Date.now();
  const previewErrors = withError(known, error);
  if (previewErrors !== known) changeEndpoint(projectId, { previewErrors });
}
