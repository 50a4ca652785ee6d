import type { Windows, WindowsOptions } from '../windows.ts';

export function createWindows(_options: WindowsOptions): Windows {
  throw new Error('The windows are still being built');
}
