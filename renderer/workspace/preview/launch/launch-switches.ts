import { readStored, writeStored } from '../../../ui/hooks/stored.ts';

const launchSimAutoKey = 'tova.launchSim.auto';
export const launchSimEvent = 'tova:launch-sim';

/** Whether the launch plays by itself when an app's preview opens. */
export const readLaunchSimAuto = (): boolean => readStored(launchSimAutoKey) !== '0';
export const writeLaunchSimAuto = (on: boolean): void => writeStored(launchSimAutoKey, on ? '1' : '0');

export function replayLaunch(): void {
  window.dispatchEvent(new Event(launchSimEvent));
}
