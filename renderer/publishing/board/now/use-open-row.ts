import { useEffect, useRef, useState } from 'react';

/** One row at a time, none after a change of system. A row that is opened from elsewhere comes into view. */
export function useOpenRow<Key extends string>(os = '') {
  const [row, setRow] = useState<{ os: string; key?: Key; reveal?: true }>({ os });
  if (row.os !== os) setRow({ os });
  const openItem = useRef<HTMLLIElement>(null);
  useEffect(() => {
    if (row.reveal) openItem.current?.scrollIntoView({ behavior: 'smooth', block: 'start' });
  }, [row]);
  return {
    openKey: row.key,
    openItem,
    open: (key: Key) => setRow({ os, key, reveal: true }),
    toggle: (key: Key) => setRow({ os, key: key === row.key ? undefined : key }),
  };
}
