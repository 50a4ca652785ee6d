import { lazy, Suspense } from 'react';
import { useStore } from '../../../ui/store.ts';
import { openChoice } from './release-choice.ts';

const ReleaseChoiceDialog = lazy(async () => ({
  default: (await import('./release-choice-dialog.tsx')).ReleaseChoiceDialog,
}));

/** Mounted once. */
export function ReleaseChoiceHost() {
  const request = useStore(openChoice);
  if (!request) return null;
  return (
    <Suspense>
      <ReleaseChoiceDialog key={`${request.projectId}:${request.field}`} request={request} />
    </Suspense>
  );
}
