import { useEffect, useState } from 'react';

export const copiedMs = 1500;

/** Copies a text, and says so for a moment. */
export function useCopied(forMs = copiedMs): [copied: boolean, copy: (text: string) => Promise<void>] {
  const [copied, setCopied] = useState(false);
  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(false), forMs);
    return () => clearTimeout(timer);
  }, [copied, forMs]);
  const copy = async (text: string) => {
    await navigator.clipboard.writeText(text);
    setCopied(true);
  };
  return [copied, copy];
}
