import { account } from './areas/account.ts';
import { activity } from './areas/activity.ts';
import { app } from './areas/app.ts';
import { chat } from './areas/chat.ts';
import { cloud } from './areas/cloud.ts';
import { git } from './areas/git.ts';
import { preview } from './areas/preview.ts';
import { projects } from './areas/projects.ts';
import { appStore } from './areas/release/app-store.ts';
import { playStore } from './areas/release/play-store.ts';
import { publish } from './areas/release/publish.ts';
import { rename } from './areas/release/rename.ts';
import { sync } from './areas/sync.ts';
import type { PageMember } from './contract.ts';

/** Every member of the bridge by the name the page uses. */
export const bridgeMembers = {
  ...app,
  ...account,
  ...projects,
  ...chat,
  ...preview,
  ...cloud,
  ...sync,
  ...git,
  ...publish,
  ...playStore,
  ...appStore,
  ...rename,
  ...activity,
};

export type BridgeMemberName = keyof typeof bridgeMembers;

type Members = { readonly [Name in BridgeMemberName]: PageMember<(typeof bridgeMembers)[Name]> };

/** The object `velmora` that the window's page finds. */
export interface VelmoraBridge extends Members {
  /** The language that `VELMORA_UI_LOCALE` forces, else empty. */
  readonly forcedLocale: string;
  /** The path of a dropped or chosen file, else empty. */
  pathForFile(file: object): string;
}
