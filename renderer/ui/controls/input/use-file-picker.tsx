import { type ChangeEvent, type ComponentProps, useRef } from 'react';

type Offered = Pick<ComponentProps<'input'>, 'accept' | 'multiple'>;

/** The hidden input to place, and the function that opens its dialog. It offers pictures, unless told otherwise. */
export function useFilePicker(
  onPick: (first: File, all: File[]) => void,
  { accept = 'image/png,image/jpeg,image/webp', multiple }: Offered = {},
) {
  const field = useRef<HTMLInputElement>(null);
  const pick = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const files = [...(target.files ?? [])];
    target.value = ''; // else the same file can't be picked again
    if (files[0]) onPick(files[0], files);
  };
  return {
    open: () => field.current?.click(),
    input: <input ref={field} type="file" accept={accept} multiple={multiple} hidden onChange={pick} />,
  };
}
