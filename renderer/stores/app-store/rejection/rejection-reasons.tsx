import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { dateTimeInText } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Says } from '../../../ui/signs/sign.tsx';
import type { Rejection } from './rules/rejection-text.ts';
import type { RejectionReader } from './state/use-rejection-reader.ts';

/** Apple's own words, or why they aren't here yet. */
export function RejectionReasons({ answer, read }: RejectionReader) {
  const t = useT(releaseMessages);
  if (answer.status === 'ok') return <FromApple {...answer} />;
  if (answer.status === 'loading') return <Says sign="working" title={t('iosr.rejected.reading')} />;
  if (answer.status === 'loggingIn') return <Says sign="working" title={t('iosr.rejected.loggingIn')} />;
  if (answer.status === 'login')
    return (
      <Says sign="next" title={t('iosr.rejected.login')}>
        <Button size="small" look="soft" onClick={() => read(true)}>
          {t('iosr.rejected.loginBtn')}
        </Button>
      </Says>
    );
  return (
    <Says sign="due" title={t('iosr.rejected.readFailed')}>
      <LinkButton onClick={() => read(false)}>{t('iosr.rejected.reload')}</LinkButton>
    </Says>
  );
}

function FromApple({ at, reasons, text }: Rejection) {
  const t = useT(releaseMessages);
  return (
    <div className="stack">
      <p className="remark">{t('iosr.rejected.fromApple', { at: at ? dateTimeInText(at) : '' })}</p>
      {reasons.length > 0 && (
        <ul className="rejection-reasons" lang="en">
          {reasons.map(({ section, description }) => (
            <li key={section + description}>
              <b>{section}</b>
              {description && ` · ${description}`}
            </li>
          ))}
        </ul>
      )}
      {text && (
        <blockquote className="quote" lang="en">
          {text}
        </blockquote>
      )}
    </div>
  );
}
