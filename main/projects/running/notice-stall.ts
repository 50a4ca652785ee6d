import { afterAwake } from '../../../common/waiting/sleep.ts';

const patienceMs = 45_000;

/**
 * Takes the lines of an installation, and tells when nothing has arrived for a while after an error: without a network
 * pnpm would go on trying for more than ten minutes.
 */
export function noticeStall(onStall: () => void): (line: string) => void {
  let cancel: (() => void) | undefined;
  return (line) => {
    if (/^(?:Progress|Downloading)\b/.test(line)) {
      cancel?.();
      cancel = undefined;
    } else if (/^Will retry in \d/.test(line)) cancel ??= afterAwake(patienceMs, onStall);
  };
}
