import { useEffect, useState } from 'react';
import { velmora } from '../../ui/bridge.ts';

const typingMs = 800;

type Taken = Awaited<ReturnType<typeof velmora.renameTaken>>;

/** Whether another app has the name; nothing until that is known of the name as it stands. */
export function useNameTaken(name: string, current: string, ascAppId?: string): Taken | undefined {
  const [known, setKnown] = useState<{ name: string; answer: Taken }>();
  useEffect(() => {
    if (name.length < 2 || name === current) return;
    let wanted = true;
    const timer = setTimeout(async () => {
      const answer = await velmora.renameTaken(name, ascAppId).catch((): Taken => 'unknown');
      if (wanted) setKnown({ name, answer });
    }, typingMs);
    return () => {
      wanted = false;
      clearTimeout(timer);
    };
  }, [name, current, ascAppId]);
  return known?.name === name ? known.answer : undefined;
}
