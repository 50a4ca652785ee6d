import { reviewVideoMessages } from '../../../../messages/review-video/review-video-messages.ts';
import { Button } from '../../../../ui/controls/button.tsx';
import { Fold } from '../../../../ui/controls/fold.tsx';
import { Icon } from '../../../../ui/icons/icon.tsx';
import { useT } from '../../../../ui/language/locale.ts';
import { Failure } from '../../../../ui/notices/failure.tsx';
import type { ReviewVideo } from '../state/use-review-video.ts';

const howTo = ['rv.how1', 'rv.how2', 'rv.howMust', 'rv.how3', 'rv.how4'] as const;

/** How to record the app on an iPhone, and the way of the recording to Apple. */
export function ReviewVideoHelp({ video, disabled }: { video: ReviewVideo; disabled: boolean }) {
  const t = useT(reviewVideoMessages);
  const { docs, files, percent } = video;
  const sending = percent ? t('rv.uploadingPct', { pct: percent }) : t('rv.uploading');
  const offer = t(files.length > 0 ? 'rv.uploadAgain' : 'rv.upload');
  return (
    <div className="stack">
      <ol className="numbered muted">
        {howTo.map((key) => (
          <li key={key}>{t(key)}</li>
        ))}
      </ol>
      {docs?.script && (
        <Fold summary={t('rv.scriptShow')}>
          <p className="quote">{docs.script}</p>
        </Fold>
      )}
      {files.map(({ id, fileName }) => (
        <p key={id} className="all-well">
          <Icon name="tick" />
          {t('rv.uploaded', { name: fileName })}
        </p>
      ))}
      <div className="acts">
        <Button
          size="small"
          look="soft"
          icon="upload"
          busy={percent !== undefined}
          disabled={disabled}
          onClick={video.upload}
        >
          {percent === undefined ? offer : sending}
        </Button>
        <small>{t('rv.uploadHint')}</small>
      </div>
      <Failure error={video.error} />
    </div>
  );
}
