import { type ChangeEvent, useRef } from 'react';

/** The hidden input to place, and the function that opens its dialog. */
export function usePicturePicker(onPick: (file: File) => void) {
  const field = useRef<HTMLInputElement>(null);
  const pick = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const file = target.files?.[0];
    target.value = ''; // else the same file can't be picked again
    if (file) onPick(file);
  };
  return {
    open: () => field.current?.click(),
    input: <input ref={field} type="file" accept="image/png,image/jpeg,image/webp" hidden onChange={pick} />,
  };
}
