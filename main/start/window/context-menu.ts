import type { ClickedPoint, MenuItem, WindowCommand } from '../../../desktop/windows.ts';
import { appText } from '../../settings/language.ts';

export interface ContextMenuActions {
  perform(command: WindowCommand): void;
  copyText(text: string): void;
}

/** What a right-click offers: editing in fields, copying selected text, and the address of a link. */
export function contextMenu(point: ClickedPoint, { perform, copyText }: ContextMenuActions): MenuItem[] {
  const edit = (label: string, command: WindowCommand, enabled = true): MenuItem => ({
    label,
    enabled,
    run: () => perform(command),
  });
  const items: MenuItem[] = [];
  if (point.editable) {
    items.push(
      edit(appText('ctx.cut'), 'cut', point.can.cut),
      edit(appText('ctx.copy'), 'copy', point.can.copy),
      edit(appText('ctx.paste'), 'paste', point.can.paste),
      {},
      edit(appText('ctx.selectAll'), 'selectAll'),
    );
  } else if (point.selection.trim()) {
    items.push(edit(appText('ctx.copy'), 'copy'));
  }
  if (/^https?:/i.test(point.link)) {
    if (items.length > 0) items.push({});
    items.push({ label: appText('ctx.copyLink'), run: () => copyText(point.link) });
  }
  return items;
}
