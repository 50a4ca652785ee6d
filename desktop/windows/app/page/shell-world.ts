import type { MessageBox } from '../../../windows.ts';
import type { Overlay, OverlayItem } from './overlay.ts';

/** From the shell's own world in the page to the main process. */
export type ShellMessage =
  { kind: 'paths'; id: number; count: number } | { kind: 'size'; width: number; height: number };

/** Zooming enlarges the page, never the screen. */
export interface ScreenPoint {
  screenX: number;
  screenY: number;
  zoom: number;
}

/** What the main process finds as `shell` in the shell's own world of the interface page. */
export interface ShellWorld {
  link: HTMLInputElement;
  deliver(text: string): void;
  save(url: string): void;
  heldFile(id: number, index: number): File | undefined;
  release(id: number, paths: string[]): void;
  choose(accept: string, several: boolean): Promise<{ id: number; count: number }>;
  menu(items: OverlayItem[], at: ScreenPoint | undefined): Promise<number>;
  ask(box: MessageBox): Promise<number>;
  isAway(): Promise<boolean>;
}

interface IdleWatch {
  userState: 'active' | 'idle';
  start(options: { threshold: number }): Promise<void>;
}

/** Runs in the shell's own world, which page scripts can't reach, and only in the interface page's top frame. */
export function shellWorld(
  overlay: () => Overlay,
  options: { origin: string; secret: string; binding: string },
): void {
  if (window !== window.top || location.origin !== options.origin) return;
  const globals = globalThis as unknown as Record<string, unknown>;
  const sendText = globals[options.binding] as (text: string) => void;
  const send = (message: ShellMessage) => sendText(JSON.stringify(message));

  const link = document.createElement('input');
  link.type = 'file';
  link.addEventListener('out', (event) => sendText((event as CustomEvent).detail));
  addEventListener(
    options.secret,
    (event) => {
      event.stopImmediatePropagation();
      dispatchEvent(new FocusEvent(`${options.secret}-link`, { relatedTarget: link }));
    },
    { once: true, capture: true },
  );

  const held = new Map<number, { files: File[]; again?(): void }>();
  let lastHeld = 0;
  const hold = (files: FileList, again?: () => void) => {
    lastHeld += 1;
    held.set(lastHeld, { files: [...files], again });
    return { id: lastHeld, count: files.length };
  };

  addEventListener('dragover', (event) => {
    if (event.dataTransfer?.types.includes('Files')) event.preventDefault();
  });
  addEventListener(
    'drop',
    (event) => {
      const { target, dataTransfer, clientX, clientY, screenX, screenY, ctrlKey, shiftKey, altKey, metaKey } =
        event;
      if (!event.isTrusted || !dataTransfer?.files.length) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      const copy = new DataTransfer();
      for (const file of dataTransfer.files) copy.items.add(file);
      const again = new DragEvent('drop', {
        ...{ clientX, clientY, screenX, screenY, ctrlKey, shiftKey, altKey, metaKey },
        ...{ bubbles: true, cancelable: true, composed: true, dataTransfer: copy },
      });
      send({ kind: 'paths', ...hold(copy.files, () => target?.dispatchEvent(again)) });
    },
    true,
  );
  addEventListener(
    'change',
    (event) => {
      const input = event.target;
      if (!event.isTrusted || !(input instanceof HTMLInputElement) || !input.files?.length) return;
      event.stopImmediatePropagation();
      const again = () => input.dispatchEvent(new Event('change', { bubbles: true }));
      send({ kind: 'paths', ...hold(input.files, again) });
    },
    true,
  );
  addEventListener('resize', () => send({ kind: 'size', width: outerWidth, height: outerHeight }));

  // Where the page is on the screen: frames tell the place of a click by the screen.
  let known = { screenX, screenY: screenY + outerHeight - innerHeight, clientX: 0, clientY: 0 };
  let knownAt = devicePixelRatio;
  const learnPlace = ({ screenX, screenY, clientX, clientY }: MouseEvent) => {
    known = { screenX, screenY, clientX, clientY };
    knownAt = devicePixelRatio;
  };
  for (const type of ['pointermove', 'pointerdown'] as const) {
    addEventListener(type, learnPlace, { capture: true, passive: true });
  }
  const inPage = ({ screenX, screenY, zoom }: ScreenPoint) => {
    const zoomedSince = devicePixelRatio / knownAt;
    return {
      x: known.clientX / zoomedSince + (screenX - known.screenX) / zoom,
      y: known.clientY / zoomedSince + (screenY - known.screenY) / zoom,
    };
  };

  /** Kept from the garbage collector: an element outside the page would take its answer along. */
  const choosers = new Set<HTMLInputElement>();
  const { menu, ask } = overlay();
  let idle: Promise<IdleWatch> | undefined;
  const watchIdle = async () => {
    const Watch = globals.IdleDetector as new () => IdleWatch;
    const watch = new Watch();
    await watch.start({ threshold: 60_000 });
    return watch;
  };

  const shell: ShellWorld = {
    link,
    deliver: (text) => link.dispatchEvent(new CustomEvent('in', { detail: text })),
    save(url) {
      const anchor = document.createElement('a');
      anchor.href = url;
      anchor.download = 'value';
      anchor.click();
    },
    heldFile: (id, index) => held.get(id)?.files[index],
    release(id, paths) {
      const again = held.get(id)?.again;
      held.delete(id);
      if (!again) return;
      link.dispatchEvent(new CustomEvent('paths', { detail: JSON.stringify(paths) }));
      again();
    },
    choose: (accept, several) =>
      new Promise((resolve) => {
        const input = Object.assign(document.createElement('input'), {
          type: 'file',
          accept,
          multiple: several,
        });
        const end = (chosen: { id: number; count: number }) => {
          choosers.delete(input);
          resolve(chosen);
        };
        input.addEventListener('change', () => end(hold(input.files ?? new DataTransfer().files)));
        input.addEventListener('cancel', () => end({ id: 0, count: 0 }));
        choosers.add(input);
        input.click();
      }),
    menu: (items, at) => menu(items, at && inPage(at)),
    ask,
    async isAway() {
      idle ??= watchIdle();
      return (await idle).userState === 'idle';
    },
  };
  globals.shell = shell;
}
