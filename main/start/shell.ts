import type { Application } from '../../desktop/application.ts';
import type { Desktop } from '../../desktop/system.ts';
import type { Windows } from '../../desktop/windows.ts';
import type { OperationRegistry } from '../operations/registry.ts';
import type { SiteBrowsers } from '../stores/apple/sites.ts';
import type { Hooks } from './hooks.ts';
import type { WindowSlot } from './window/window-slot.ts';

/** What every room may be given. */
export interface Shell {
  application: Application;
  windows: Windows;
  desktop: Desktop;
  /** Without a last slash. */
  cloudUrl: string;
  stores: StoreSettings;
}

export interface StoreSettings {
  /** The public half of the key with which that cloud signs its store scripts, as PEM. Without it none is run. */
  packKey?: string;
  /** Another profile for the stores' browser than the usual one, and what it is started with. */
  browser?: { profileFolder: string; flags(): Promise<string[]> };
  /** The same for the windows of Apple's sites. */
  siteBrowsers?: SiteBrowsers;
}

/** The shell, once operations can be offered to the window and events sent to it. */
export interface House extends Shell {
  window: WindowSlot;
  registry: OperationRegistry;
  hooks: Readonly<Hooks>;
}
