import { afterAwake } from '../../../common/waiting/sleep.ts';
import type { TellProgress } from '../work-in-flight.ts';

const patienceMs = 10_000;

export interface SilenceTeller {
  tell: TellProgress;
  /** The cloud has answered, with nothing new. */
  heard(): void;
  end(): void;
}

/** Passes each step on. When nothing is heard for a while the last one is told again as `silent`, and once more after it. */
export function tellSilence(tell: TellProgress): SilenceTeller {
  let last: Parameters<TellProgress>[0] | undefined;
  let isSilent = false;
  let stopClock = () => {};
  const wait = () => {
    stopClock();
    isSilent = false;
    stopClock = afterAwake(patienceMs, () => {
      isSilent = true;
      if (last) tell({ ...last, silent: true });
    });
  };
  return {
    tell(step) {
      last = step;
      wait();
      tell(step);
    },
    heard() {
      if (isSilent && last) tell(last);
      wait();
    },
    end: () => stopClock(),
  };
}
