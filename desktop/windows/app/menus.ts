import type { MenuItem } from '../../windows.ts';
import type { Bridge } from './bridge.ts';
import type { OverlayItem } from './page/overlay.ts';
import type { ScreenPoint } from './page/shell-world.ts';

/** Draws a menu over the page, at a point of the screen or along the top, and runs what is chosen. */
export async function showMenu(bridge: Bridge, items: MenuItem[], at?: ScreenPoint): Promise<void> {
  if (items.length === 0) return;
  const { list, all } = numberItems(items);
  const choice = bridge.inShell((shell, ...menu) => shell.menu(...menu), list, at);
  // A page that goes away takes its menu along.
  const chosen = await choice.catch(() => -1);
  all[chosen]?.run?.();
}

/** Numbers the items, so that the page can name the chosen one. */
function numberItems(items: MenuItem[]): { list: OverlayItem[]; all: MenuItem[] } {
  const all: MenuItem[] = [];
  const number = (item: MenuItem): OverlayItem => ({
    id: all.push(item) - 1,
    label: item.label,
    enabled: item.enabled !== false,
    items: item.items?.map(number),
  });
  return { list: items.map(number), all };
}
