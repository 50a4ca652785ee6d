import type { ReleaseAsset } from '../../../shared/records/publishing/release-workflow.ts';
import type { CloudGround } from '../ground.ts';

/** An uploaded picture of a listing, by its file's name. */
export const assetOf = ({ address }: CloudGround, name: string): ReleaseAsset => ({
  ref: `asset:${name}`,
  url: `${address}/store-pictures/${name}`,
});
