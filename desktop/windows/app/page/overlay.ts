import type { MessageBox } from '../../../windows.ts';

export interface OverlayItem {
  /** What choosing it answers. */
  id: number;
  /** Without one: a separator. */
  label?: string;
  enabled: boolean;
  items?: OverlayItem[];
}
export interface Overlay {
  /** A menu at that point, or a bar of menus along the top. Answers the chosen item's id, or -1. */
  menu(items: OverlayItem[], at: { x: number; y: number } | undefined): Promise<number>;
  /** Answers the button's index, or -1. */
  ask(box: MessageBox): Promise<number>;
}

/** Menus and message boxes over the page, in a shadow tree that the page neither styles nor sees. Runs in the page. */
export function overlay(): Overlay {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(`
    :host { position: fixed; inset: 0; width: auto; height: auto; margin: 0; padding: 0; border: 0; overflow: visible;
      background: none; color: light-dark(#1d2433, #e8ebf2); font-size: 13px; line-height: 1.4; user-select: none; }
    .panel { position: fixed; box-sizing: border-box; min-width: 168px; max-width: 360px; max-height: calc(100vh - 8px);
      overflow: auto; padding: 4px; border-radius: 10px; border: 1px solid light-dark(#1d243322, #ffffff22);
      background: light-dark(#fff, #1c212c); box-shadow: 0 8px 28px light-dark(#1d243330, #0009); }
    .bar { display: flex; inset: 0 0 auto; max-width: none; border-radius: 0; border-width: 0 0 1px; }
    .item { display: flex; justify-content: space-between; gap: 24px; padding: 5px 10px; border-radius: 6px;
      white-space: nowrap; cursor: default; }
    .item > span { overflow: hidden; text-overflow: ellipsis; }
    .item.on { background: light-dark(#1d243314, #ffffff1c); }
    .item[aria-disabled=true] { opacity: .45; }
    hr { margin: 4px 8px; border: 0; border-top: 1px solid light-dark(#1d24331c, #ffffff1c); }
    dialog { box-sizing: border-box; width: min(420px, calc(100vw - 32px)); padding: 22px 24px 18px; border-radius: 14px;
      border: 1px solid light-dark(#1d243322, #ffffff22); background: light-dark(#fff, #1c212c); color: inherit;
      box-shadow: 0 16px 48px light-dark(#1d243340, #000a); font-size: 14px; line-height: 1.55; }
    dialog::backdrop { background: #0006; }
    h2 { margin: 0 0 8px; font-size: 16px; }
    p { margin: 0 0 8px; white-space: pre-wrap; overflow-wrap: anywhere; max-height: 40vh; overflow: auto; user-select: text; }
    .detail { opacity: .72; font-size: 13px; }
    .buttons { display: flex; flex-wrap: wrap; justify-content: flex-end; gap: 8px; margin-top: 16px; }
    button { font: inherit; color: inherit; padding: 6px 16px; border-radius: 8px; background: none;
      border: 1px solid light-dark(#1d243333, #ffffff33); }
    button:hover { background: light-dark(#1d24330c, #ffffff14); }
    button:focus-visible { outline: 2px solid light-dark(#3566d6, #8fb0ff); outline-offset: 2px; }
    button.preset { background: light-dark(#1d2433, #e8ebf2); color: light-dark(#fff, #1c212c); border-color: transparent; }
  `);

  /** A layer above everything, also above the page's own modal dialogs, beside which all else is inert. */
  function layer(): { host: HTMLElement; root: ShadowRoot } {
    const host = document.createElement('div');
    const theme = document.documentElement.dataset.theme;
    host.style.colorScheme = theme === 'light' || theme === 'dark' ? theme : 'light dark';
    host.popover = 'manual';
    const root = host.attachShadow({ mode: 'closed' });
    root.adoptedStyleSheets = [sheet];
    const modal = [...document.querySelectorAll(':modal')].at(-1);
    (modal ?? document.body).append(host);
    host.showPopover();
    return { host, root };
  }

  function element(tag: string, className: string, text = ''): HTMLElement {
    return Object.assign(document.createElement(tag), { className, textContent: text });
  }

  interface Panel {
    node: HTMLElement;
    rows: { item: OverlayItem; node: HTMLElement }[];
    chosen: number;
  }
  let open: { key(event: KeyboardEvent): void; close(id: number): void } | undefined;

  // There from the first moment, so that an open menu hears the keys before the page does.
  addEventListener(
    'keydown',
    (event) => {
      if (!open) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      open.key(event);
    },
    true,
  );
  for (const type of ['blur', 'resize'] as const) {
    addEventListener(type, (event) => {
      if (event.target === window && !document.hasFocus()) open?.close(-1);
    });
  }

  function menu(items: OverlayItem[], at: { x: number; y: number } | undefined): Promise<number> {
    open?.close(-1);
    const { host, root } = layer();
    const { promise, resolve } = Promise.withResolvers<number>();
    const panels: Panel[] = [];
    const isBar = (depth: number) => !at && depth === 0;

    const frame = document.activeElement instanceof HTMLIFrameElement ? document.activeElement : undefined;
    if (frame) {
      host.tabIndex = -1;
      host.style.outline = 'none';
      host.focus();
    }

    function close(id: number): void {
      open = undefined;
      host.remove();
      frame?.focus();
      resolve(id);
    }

    function addPanel(list: OverlayItem[], place: { x: number; y: number; leftOf?: number }): void {
      const depth = panels.length;
      const node = element('div', isBar(depth) ? 'panel bar' : 'panel');
      node.setAttribute('role', isBar(depth) ? 'menubar' : 'menu');
      const panel: Panel = { node, rows: [], chosen: -1 };
      for (const item of list) {
        if (item.label === undefined) {
          node.append(document.createElement('hr'));
          continue;
        }
        const row = element('div', 'item');
        row.append(element('span', '', item.label));
        if (item.items && !isBar(depth)) row.append(element('span', '', '›'));
        row.setAttribute('role', 'menuitem');
        row.setAttribute('aria-disabled', String(!item.enabled));
        const index = panel.rows.push({ item, node: row }) - 1;
        row.addEventListener('pointermove', () => {
          if (panel.chosen !== index || panels.length > depth + 2) select(depth, index, true);
        });
        row.addEventListener('click', () => activate(depth, index));
        node.append(row);
      }
      root.append(node);
      panels.push(panel);
      if (isBar(depth)) return;
      const { width, height } = node.getBoundingClientRect();
      const right = place.x + width > innerWidth - 4 ? (place.leftOf ?? innerWidth - 4) - width : place.x;
      node.style.left = `${Math.max(4, right)}px`;
      node.style.top = `${Math.max(4, Math.min(place.y, innerHeight - height - 4))}px`;
    }

    function select(depth: number, index: number, unfold: boolean): void {
      for (const deeper of panels.splice(depth + 1)) deeper.node.remove();
      const panel = panels[depth];
      if (!panel) return;
      panel.chosen = index;
      for (const [at, row] of panel.rows.entries()) row.node.classList.toggle('on', at === index);
      const row = panel.rows[index];
      row?.node.scrollIntoView({ block: 'nearest' });
      if (!unfold || !row?.item.items || !row.item.enabled) return;
      const { left, right, top, bottom } = row.node.getBoundingClientRect();
      addPanel(
        row.item.items,
        isBar(depth) ? { x: left, y: bottom + 4 } : { x: right, y: top - 5, leftOf: left },
      );
    }

    function activate(depth: number, index: number): void {
      const item = panels[depth]?.rows[index]?.item;
      if (!item?.enabled) return;
      if (item.items) select(depth, index, true);
      else close(item.id);
    }

    function move(depth: number, step: 1 | -1, unfold: boolean): void {
      const panel = panels[depth];
      if (!panel?.rows.length) return;
      const from = panel.chosen < 0 && step < 0 ? 0 : panel.chosen;
      select(depth, (from + step + panel.rows.length) % panel.rows.length, unfold);
    }

    function key({ key }: KeyboardEvent): void {
      const depth = panels.length - 1;
      const panel = panels[depth];
      if (!panel) return;
      const inBar = isBar(depth);
      const opens = panel.rows[panel.chosen]?.item.items !== undefined;
      if (key === 'Escape' || key === 'Alt' || key === 'Tab') {
        if (depth > 0 && key === 'Escape') select(depth - 1, panels[depth - 1]?.chosen ?? 0, false);
        else close(-1);
      } else if (
        key === 'Enter' ||
        key === ' ' ||
        (inBar && key === 'ArrowDown') ||
        (opens && key === 'ArrowRight' && !inBar)
      ) {
        activate(depth, panel.chosen);
        if (panels.length > depth + 1) select(depth + 1, 0, false);
      } else if (key === 'ArrowDown' || key === 'ArrowUp') {
        if (!inBar) move(depth, key === 'ArrowDown' ? 1 : -1, false);
      } else if (key === 'ArrowLeft' || key === 'ArrowRight') {
        if (key === 'ArrowLeft' && depth > (at ? 0 : 1))
          select(depth - 1, panels[depth - 1]?.chosen ?? 0, false);
        else if (!at) {
          move(0, key === 'ArrowRight' ? 1 : -1, depth > 0);
          if (depth > 0 && panels.length > 1) select(1, 0, false);
        }
      }
    }

    // The focus stays where it is: a field that acts on losing it would otherwise end its work.
    host.addEventListener('mousedown', (event) => event.preventDefault());
    host.addEventListener('contextmenu', (event) => {
      event.preventDefault();
      event.stopPropagation();
    });
    host.addEventListener('pointerdown', (event) => {
      event.stopPropagation();
      if (!panels.some(({ node }) => node.matches(':hover'))) close(-1);
    });
    addPanel(items, at ?? { x: 0, y: 0 });
    if (!at) select(0, 0, false);
    open = { key, close };
    return promise;
  }

  function ask(box: MessageBox): Promise<number> {
    open?.close(-1);
    const { host, root } = layer();
    const { promise, resolve } = Promise.withResolvers<number>();
    const dialog = document.createElement('dialog');
    dialog.setAttribute('role', box.kind === 'info' ? 'dialog' : 'alertdialog');
    if (box.title) dialog.append(element('h2', '', box.title));
    dialog.append(element('p', '', box.text));
    if (box.detail) dialog.append(element('p', 'detail', box.detail));
    const row = element('div', 'buttons');
    const close = (answer: number) => {
      dialog.close();
      host.remove();
      resolve(answer);
    };
    const preset = box.preset ?? 0;
    for (const [index, label] of box.buttons.entries()) {
      const button = element('button', index === preset ? 'preset' : '', label);
      button.autofocus = index === preset;
      button.addEventListener('click', () => close(index));
      row.append(button);
    }
    dialog.append(row);
    dialog.addEventListener('cancel', (event) => {
      event.preventDefault();
      close(-1);
    });
    root.append(dialog);
    dialog.showModal();
    return promise;
  }

  return { menu, ask };
}
