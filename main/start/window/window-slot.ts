import type { AppWindow } from '../../../desktop/windows.ts';
import type { AnyEvent, PayloadOf } from '../../../shared/bridge/contract.ts';

/** The main window, once there is one. Events without a window to hear them are dropped. */
export class WindowSlot {
  current: AppWindow | undefined;

  push<Event extends AnyEvent>(event: Event, payload?: PayloadOf<Event>): void {
    this.current?.push(event.channel, payload);
  }
}
