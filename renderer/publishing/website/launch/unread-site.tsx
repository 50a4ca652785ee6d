import { goLiveMessages } from '../../../messages/go-live/go-live-messages.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { ErrorText } from '../../../ui/errors/error-text.tsx';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import type { Launch } from './use-launch.ts';

/** Nobody knows whether it is live, so nothing is offered that fits only one of both. */
export function Unread({ cloudApp: { loadError, reload } }: Launch) {
  const t = useT(releaseMessages);
  const goLive = useT(goLiveMessages);
  return (
    <section role="alert">
      <h2>
        <Icon name="x" />
        {goLive('golive.unread')}
      </h2>
      <div className="reason">
        <ErrorText text={loadError} />
      </div>
      <div className="acts">
        <Button look="primary" onClick={reload}>
          {t('publish.retry')}
        </Button>
      </div>
    </section>
  );
}
