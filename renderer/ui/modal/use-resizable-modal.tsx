import {
  type CSSProperties,
  type KeyboardEvent,
  type PointerEvent,
  type ReactElement,
  useState,
} from 'react';
import { useStored } from '../hooks/stored.ts';
import { boundSize, type ModalSize, parseModalSize } from './modal-size.ts';

const keyStep = 24;
const keyMoves: Record<string, ModalSize> = {
  ArrowRight: { w: keyStep, h: 0 },
  ArrowLeft: { w: -keyStep, h: 0 },
  ArrowDown: { w: 0, h: keyStep },
  ArrowUp: { w: 0, h: -keyStep },
};

const windowSize = (): ModalSize => ({ w: window.innerWidth, h: window.innerHeight });
const sizeOfBox = (grip: HTMLElement): ModalSize => {
  const { width, height } = (grip.closest('.modal') ?? grip).getBoundingClientRect();
  return { w: width, h: height };
};

/** A dialog that remembers its size by name: pass the answer to the dialog as `resize`. */
export function useResizableModal(
  name: string,
  label: string,
): { style?: CSSProperties; grip: ReactElement } {
  const [stored, store] = useStored(`modal-size:${name}`);
  const [dragged, setDragged] = useState<ModalSize>();
  const shown = dragged ?? parseModalSize(stored);
  const keep = (size: ModalSize | undefined) => {
    setDragged(undefined);
    store(size ? JSON.stringify(size) : null);
  };

  const drag = (event: PointerEvent<HTMLElement>) => {
    if (event.button !== 0) return;
    event.preventDefault();
    const from = { x: event.clientX, y: event.clientY, ...sizeOfBox(event.currentTarget) };
    let size: ModalSize = { w: from.w, h: from.h };
    const move = (now: globalThis.PointerEvent) => {
      // The box stays centred, so each pixel of the pointer counts twice.
      const wanted = { w: from.w + 2 * (now.clientX - from.x), h: from.h + 2 * (now.clientY - from.y) };
      size = boundSize(wanted, windowSize());
      setDragged(size);
    };
    const end = () => {
      window.removeEventListener('pointermove', move);
      window.removeEventListener('pointerup', end);
      window.removeEventListener('pointercancel', end);
      document.body.classList.remove('modal-resizing');
      keep(size);
    };
    window.addEventListener('pointermove', move);
    window.addEventListener('pointerup', end);
    window.addEventListener('pointercancel', end);
    document.body.classList.add('modal-resizing');
  };

  const press = (event: KeyboardEvent<HTMLElement>) => {
    if (event.key === 'Home') return keep(undefined);
    const by = keyMoves[event.key];
    if (!by) return;
    event.preventDefault();
    const { w, h } = sizeOfBox(event.currentTarget);
    keep(boundSize({ w: w + by.w, h: h + by.h }, windowSize()));
  };

  const grip = (
    // biome-ignore lint/a11y/useSemanticElements: a rule can't be dragged
    <div
      className="modal-grip"
      role="separator"
      tabIndex={0}
      aria-label={label}
      aria-valuenow={Math.round(shown?.w ?? 0)}
      title={label}
      onPointerDown={drag}
      onKeyDown={press}
      onDoubleClick={() => keep(undefined)}
    />
  );
  if (!shown) return { grip };
  const { w, h } = shown;
  return {
    grip,
    style: { width: w, height: h, maxWidth: 'calc(100vw - 32px)', maxHeight: 'calc(100vh - 32px)' },
  };
}
