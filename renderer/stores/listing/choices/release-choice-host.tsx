import { lazy, Suspense, useEffect, useState } from 'react';
import { type ChoiceId, type ReleaseChoiceRequest, releaseChoiceReceiver } from './release-choice.ts';

const ReleaseChoiceDialog = lazy(async () => ({
  default: (await import('./release-choice-dialog.tsx')).ReleaseChoiceDialog,
}));

/** Mounted once. One question at a time: a newer one cancels the one that is open. */
export function ReleaseChoiceHost() {
  const [request, setRequest] = useState<ReleaseChoiceRequest>();
  useEffect(() => {
    let last: ReleaseChoiceRequest | undefined;
    const receive = (next: ReleaseChoiceRequest) => {
      last?.resolve(null); // changes nothing for one that has its answer
      last = next;
      setRequest(next);
    };
    releaseChoiceReceiver.current = receive;
    return () => {
      if (releaseChoiceReceiver.current === receive) releaseChoiceReceiver.current = undefined;
    };
  }, []);
  if (!request) return null;

  const done = (ids: ChoiceId[] | null) => {
    setRequest((now) => (now === request ? undefined : now));
    request.resolve(ids);
  };
  return (
    <Suspense>
      <ReleaseChoiceDialog key={`${request.projectId}:${request.field}`} request={request} done={done} />
    </Suspense>
  );
}
