import { useEffect, useState } from 'react';
import type { Tone } from '../status-bar-color.ts';

function clockText(): string {
  const now = new Date();
  return `${now.getHours()}:${String(now.getMinutes()).padStart(2, '0')}`;
}

function useClock(): string {
  const [time, setTime] = useState(clockText);
  useEffect(() => {
    const timer = setInterval(() => setTime(clockText()), 15_000);
    return () => clearInterval(timer);
  }, []);
  return time;
}

export function PhoneStatusBar({ tone, background }: { tone: Tone; background?: string }) {
  return (
    <div className={`phone-bar tone-${tone}`} style={{ backgroundColor: background }} aria-hidden="true">
      <b>{useClock()}</b>
      <svg viewBox="0 0 76 16" role="presentation">
        <path d="M1 11.5h3v3H1zM6 9h3v5.5H6zM11 6h3v8.5h-3zM16 2.5h3v12h-3z" />
        <path d="M34 4.2c3 0 5.8 1.2 7.8 3.2l1.5-1.6A13.3 13.3 0 0 0 34 2c-3.6 0-6.9 1.4-9.3 3.8l1.5 1.6c2-2 4.8-3.2 7.8-3.2zm0 4.4c1.8 0 3.4.7 4.6 1.9l1.6-1.6A8.8 8.8 0 0 0 34 6.4c-2.4 0-4.6.9-6.2 2.5l1.6 1.6A6.5 6.5 0 0 1 34 8.6zm0 4.2-2 1.2 2 2 2-2z" />
        <rect x="49" y="2.5" width="22" height="12" rx="3.5" fill="none" stroke="currentColor" opacity=".5" />
        <rect x="51" y="4.5" width="16" height="8" rx="2" />
        <path d="M72.5 6.5v4c1-.3 1.5-1 1.5-2s-.5-1.7-1.5-2z" opacity=".5" />
      </svg>
    </div>
  );
}
