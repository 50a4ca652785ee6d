import './raw-text.css';
import { Fold } from '../controls/fold.tsx';

/** What a program or a service has said itself, behind its name and to be copied. */
export function RawText({ summary, children }: { summary: string; children: string }) {
  return (
    <Fold className="error-raw" summary={summary}>
      <code>{children}</code>
    </Fold>
  );
}
