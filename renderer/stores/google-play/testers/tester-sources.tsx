import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { TextArea } from '../../../ui/controls/field.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Progress } from '../../../ui/lists/steps.tsx';
import { ShareBlock } from '../pieces/share-block.tsx';
import { useWizard } from '../wizard-context.ts';
import { TesterPoolPart } from './tester-pool.tsx';
import { useTesterPool } from './use-tester-pool.ts';

/** Where testers come from: one's own people at the left, the pool at the right. */
export function TesterSources() {
  const t = useT(releaseMessages);
  const wizard = useWizard();
  const pool = useTesterPool();
  const n = wizard.emails.length;
  const count = t('release.testersCount', { n, need: wizard.requiredTesters });
  return (
    <>
      <div className="release-sources-progress">
        <Progress value={n / Math.max(1, wizard.requiredTesters)} label={count} />
        <p className="acts">
          <b>{count}</b>
          <span>{t('release.testersOwn', { n: n - pool.fromPool })}</span>
          <span>{t('release.testersFromPool', { n: pool.fromPool })}</span>
          <span className="muted">
            {wizard.testerShortage
              ? t('release.testersShort', { n: wizard.testerShortage })
              : t('release.testersEnough')}
          </span>
        </p>
      </div>
      <div className="pair">
        <div className="part">
          <h3>{t('release.sourceOwn')}</h3>
          <p className="muted">{t('release.sourceOwnHint')}</p>
          <TextArea
            label={t('release.testersEmails')}
            help={t('release.emailCount', { n })}
            rows={5}
            placeholder="friend@example.com"
            spellCheck={false}
            value={wizard.testerText}
            disabled={wizard.saving || wizard.readOnly}
            onChange={({ target }) => wizard.editTesterText(target.value)}
          />
          <div className="stack">
            <h4>{t('release.askEmailsTitle')}</h4>
            <ShareBlock
              text={t('release.askEmailsText', {
                name: wizard.draft.listing.title.trim() || wizard.project.name,
              })}
              disabled={wizard.saving}
            />
          </div>
        </div>
        <TesterPoolPart pool={pool} />
      </div>
    </>
  );
}
