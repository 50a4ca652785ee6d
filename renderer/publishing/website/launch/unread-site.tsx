import { Button } from '../../../ui/controls/button.tsx';
import { ErrorText } from '../../../ui/errors/error-text.tsx';
import { Icon } from '../../../ui/icons/icon.tsx';
import type { Told } from './launch-words.ts';

/** Nobody knows whether it is live, so nothing is offered that fits only one of both. */
export function Unread({ cloudApp: { reload }, words }: Told) {
  return (
    <section role="alert">
      <h2>
        <Icon name="x" />
        {words.title}
      </h2>
      <div className="reason">
        <ErrorText text={words.text} />
      </div>
      <div className="acts">
        <Button look="primary" onClick={reload}>
          {words.act}
        </Button>
      </div>
    </section>
  );
}
