export interface ModalSize {
  w: number;
  h: number;
}

const smallest: ModalSize = { w: 420, h: 360 };
const margin = 32;

/** Not smaller than a dialog can be used, nor larger than its window, which counts more. */
export const boundSize = ({ w, h }: ModalSize, window: ModalSize): ModalSize => ({
  w: Math.round(Math.min(window.w - margin, Math.max(smallest.w, w))),
  h: Math.round(Math.min(window.h - margin, Math.max(smallest.h, h))),
});

export function parseModalSize(text: string | null): ModalSize | undefined {
  try {
    const { w, h } = JSON.parse(text ?? '') ?? {};
    return typeof w === 'number' && typeof h === 'number' ? { w, h } : undefined;
  } catch {
    return undefined;
  }
}
