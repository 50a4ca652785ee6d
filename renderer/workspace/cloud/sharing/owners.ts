import { velmora } from '../../../ui/bridge.ts';
import { patch } from '../../../ui/store.ts';
import { showHintAfter } from '../../hints/show-hint.ts';
import { cloud } from '../../state/cloud.ts';
import { products } from '../../state/products.ts';

let round = 0;

/** Finds out which projects are somebody else's, and then what their owners look like. */
export async function refreshOwners(): Promise<void> {
  const mine = ++round;
  const all = await Promise.all(
    products.get().projects.map(async ({ id }) => ({
      id,
      ...(await velmora.projectSettings(id).catch(() => undefined)),
    })),
  );
  const shared = all.filter(({ sharedFrom }) => sharedFrom);
  if (mine !== round) return;
  patch(cloud, {
    sharedFrom: Object.fromEntries(shared.map(({ id, sharedFrom }) => [id, sharedFrom])),
    shareEnded: Object.fromEntries(shared.map(({ id, shareEnded }) => [id, shareEnded])),
  });
  if (shared.some(({ shareEnded }) => !shareEnded)) showHintAfter('shared', 1200, () => mine === round);

  const pictures = await Promise.all(
    [...Map.groupBy(shared, (one) => one.sharedFromAvatar)].map(async ([address, owned]) => {
      const picture = address && (await velmora.avatarImage(address).catch(() => null));
      return picture ? owned.map(({ id }) => [id, picture]) : [];
    }),
  );
  if (mine === round) patch(cloud, { sharedAvatars: Object.fromEntries(pictures.flat()) });
}
