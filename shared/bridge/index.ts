import { account } from './account.ts';
import { activity } from './activity.ts';
import { app } from './app.ts';
import { appStore } from './app-store.ts';
import { chat } from './chat.ts';
import { cloud } from './cloud.ts';
import type { PageMember } from './contract.ts';
import { git } from './git.ts';
import { playStore } from './play-store.ts';
import { preview } from './preview.ts';
import { projects } from './projects.ts';
import { publish } from './publish.ts';
import { rename } from './rename.ts';
import { sync } from './sync.ts';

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
