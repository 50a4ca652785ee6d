import { CoachHint } from '../../common/hints/coach-hint.tsx';
import { useT } from '../../common/language/locale.ts';
import { patch, useStore } from '../../common/store.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { application } from '../state/application.ts';

const hints = {
  tools: { target: 'tools', side: 'below', key: 'hint.tools' },
  preview: { target: 'preview', side: 'below', key: 'hint.preview' },
  phone: { target: 'preview-more', side: 'below', key: 'hint.phone' },
  rollback: { target: 'rollback-btn', side: 'below', key: 'hint.rollback' },
  shared: { target: 'shared', side: 'below', key: 'hint.shared' },
  queue: { target: 'composer', side: 'above', key: 'hint.steer' },
} as const;

/** The one coach hint on the screen. */
export function CurrentHint() {
  const t = useT(workspaceMessages);
  const id = useStore(application, ({ hint }) => hint);
  if (!id) return null;
  const { target, side, key } = hints[id];
  const close = () => patch(application, { hint: undefined });
  return <CoachHint key={id} target={target} side={side} text={t(key)} onDone={close} />;
}
