import { cutText } from '../../shared/text/cut-text.ts';

export type PlainProps = Record<string, string | number | boolean | null>;

/** Keeps short plain values only, so that no content slips into the events. */
export function sanitizeEventProps(props: Record<string, unknown>): PlainProps {
  const plain: PlainProps = {};
  for (const [key, value] of Object.entries(props).slice(0, 30)) {
    if (!/^\w{1,40}$/.test(key)) continue;
    if (typeof value === 'string') plain[key] = cutText(value, 200);
    else if (value === null || typeof value === 'boolean' || Number.isFinite(value))
      plain[key] = value as number | boolean | null;
  }
  return plain;
}
