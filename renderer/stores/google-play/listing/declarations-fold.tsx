import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { Fold } from '../../../ui/controls/fold.tsx';
import { ReleaseErrorText } from '../../../ui/errors/release-error-text.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Sign } from '../../../ui/signs/sign.tsx';
import { cloudWord, dotted } from '../../pieces/release-words.ts';
import { useWizard } from '../wizard-context.ts';

const declarationOrder = [
  'privacy',
  'ads',
  'access',
  'audience',
  'government',
  'finance',
  'health',
  'adId',
  'dataSafety',
  'contentRating',
  'category',
] as const;

const signs = { ok: 'passed', manual: 'due', fail: 'failed' } as const;

function outcomeOf(result: string): keyof typeof signs {
  if (result === 'ok' || result === 'already') return 'ok';
  return result.startsWith('manual:') ? 'manual' : 'fail';
}

/** What came of each form that was filled in the Play Console. */
export function DeclarationsFold() {
  const t = useT(releaseMessages);
  const {
    workflow: { declarations },
    isBusy,
    readOnly,
    requestAction,
  } = useWizard();
  if (!declarations) return null;
  const rows = declarationOrder.flatMap((key) => {
    const result = declarations.done?.[key];
    return result ? [{ key, outcome: outcomeOf(result), words: result.replace(/^(manual|fail):/, '') }] : [];
  });
  const done = rows.filter(({ outcome }) => outcome === 'ok').length;
  const sum = dotted(
    cloudWord(t, 'release.task', declarations.status),
    rows.length > 0 && t('release.declCount', { done, total: rows.length }),
  );
  return (
    <Fold
      className="release-declarations"
      summary={
        <>
          <b>{t('release.declTitle')}</b>
          <span className="muted">{sum}</span>
        </>
      }
    >
      <div className="stack">
        {declarations.error && (
          <div className="bad">
            <ReleaseErrorText raw={declarations.error} />
          </div>
        )}
        <ul>
          {rows.map(({ key, outcome, words }) => (
            <li key={key} className={`release-decl-${outcome}`}>
              <Sign is={signs[outcome]} />
              <span>{t(`release.decl.${key}`)}</span>
              <div>{outcome === 'ok' ? t('release.declDone') : words}</div>
            </li>
          ))}
        </ul>
        {declarations.status === 'failed' && !readOnly && (
          <p>
            <LinkButton disabled={isBusy} onClick={() => requestAction('declarations')}>
              {t('release.declRetry')}
            </LinkButton>
          </p>
        )}
      </div>
    </Fold>
  );
}
