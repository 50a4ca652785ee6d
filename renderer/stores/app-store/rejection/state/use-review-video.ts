import { useEffect, useState } from 'react';
import { isUploadComplete } from '../../../../../shared/records/publishing/store-choices.ts';
import { velmora } from '../../../../ui/bridge.ts';
import { useLoaded } from '../../../../ui/hooks/use-loaded.ts';
import { makeJobs } from '../../../../ui/jobs.ts';
import type { ChecklistItem } from '../rules/checklist.ts';
import { useIsFixing } from './fix-rejection.ts';

const uploads = makeJobs();

export type ReviewVideo = ReturnType<typeof useReviewVideo>;

/** What the agent wrote for Apple, the recordings that Apple has, and the sending of another. */
export function useReviewVideo(
  projectId: string,
  videoAsked: boolean,
  tick: (id: ChecklistItem, on: boolean) => void,
) {
  const docs = useLoaded(projectId, () => velmora.reviewDocs(projectId), useIsFixing(projectId));

  const attachments = useLoaded(videoAsked && projectId, async () =>
    videoAsked ? (await velmora.reviewAttachments(projectId)).filter(isUploadComplete) : [],
  );
  const files = attachments.value ?? [];
  const hasVideo = files.length > 0;
  useEffect(() => {
    if (hasVideo) tick('video', true);
  }, [hasVideo, tick]);

  const job = uploads.useJob(projectId);
  const { reload } = attachments;
  useEffect(() => {
    if (job?.state !== 'done') return;
    uploads.forget(projectId);
    reload();
  }, [job, projectId, reload]);

  const [percent, setPercent] = useState(0);
  useEffect(
    () =>
      velmora.onReviewVideoProgress(({ projectId: of, sent, total }) => {
        if (of === projectId && total > 0) setPercent(Math.min(99, Math.floor((sent / total) * 100)));
      }),
    [projectId],
  );

  const upload = () =>
    uploads.run(projectId, async () => {
      setPercent(0);
      if ((await velmora.reviewVideoUpload(projectId)).ok) tick('video', true);
    });

  return {
    docs: docs.value,
    files,
    percent: job?.state === 'running' ? percent : undefined,
    error: job?.state === 'failed' ? job.error : '',
    upload,
  };
}
