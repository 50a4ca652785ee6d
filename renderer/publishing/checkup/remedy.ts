import type { ReactNode } from 'react';
import type { CheckItem, FixRequest } from '../../../shared/records/publishing/publish-board.ts';

/** What can be done about an item: controls at its right, and what they need to say under its words. */
export interface Remedy {
  actions: ReactNode;
  panel: ReactNode;
}

export interface RemedyProps {
  item: CheckItem;
  projectId: string;
  tova: boolean;
  disabled: boolean;
  onFix: (request: FixRequest) => void;
  /** The project has changed: check it again. */
  onDone: () => void;
}

/** These edit the project without a branch, which a product from elsewhere must be spared. */
const ownSourceOnlyFixes = ['blockPermissions', 'tabletOff', 'pickIcon'];

export function usesOneClickFix({ status, fix }: CheckItem, tova: boolean): boolean {
  return status === 'fail' && fix?.action !== undefined && (tova || !ownSourceOnlyFixes.includes(fix.action));
}
