import { sourceOf } from '../../../common/source-of.ts';
import { createUpdates } from '../../../desktop/updates/create-updates.ts';
import { app } from '../../../shared/bridge/areas/app.ts';
import { feedUrl } from '../../cloud/endpoints/application.ts';
import { isWriting } from '../../updates/is-writing.ts';
import { fetchMinVersion, startForcedUpdatePoll } from '../../updates/min-version.ts';
import { registerUpdateIpc } from '../../updates/operations.ts';
import { updateDialogs } from '../../updates/update-dialogs.ts';
import { Updater } from '../../updates/updater.ts';
import type { House } from '../shell.ts';

interface UpdateNeeds {
  /** A restart would cut work off. */
  working(): boolean;
}

/** New versions, fetched beside the work and installed when a restart disturbs nobody. */
export function offerUpdates(
  { application, cloudUrl, desktop, window, registry }: House,
  { working }: UpdateNeeds,
) {
  const updater = new Updater({
    application,
    cloudUrl,
    updates: createUpdates({ feed: feedUrl(cloudUrl), application }),
    dialogs: updateDialogs(desktop),
    presence: {
      working,
      writing: async () => (await window.current?.run<boolean>(sourceOf(isWriting))) ?? false,
      focused: () => window.current?.focused ?? false,
      away: () => desktop.userIsAway(),
    },
    send: (state) => window.push(app.onUpdateState, state),
  });
  registerUpdateIpc({ handle: registry.registerDirect, updater });
  const onFocus = startForcedUpdatePoll(
    () => fetchMinVersion({ cloudUrl, current: application.version, packaged: application.packaged }),
    (demand) => updater.demand(demand),
  );
  return { check: () => updater.check(), onFocus };
}
