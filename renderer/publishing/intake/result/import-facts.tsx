import { Fragment } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { TextField } from '../../../ui/controls/field.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { SigningQuestions } from '../../signing/signing-questions.tsx';
import { stackLabel } from '../stack-label.ts';
import { type FoundProps, longestName } from './found-props.ts';
import { StoreAccountPills } from './store-account-pills.tsx';

export function ImportFacts({ w, candidate, loggedIn }: FoundProps & { loggedIn: boolean }) {
  const t = useT(publishMessages);
  const { androidPackage, iosBundleId, version, buildNumber } = candidate.identifiers;
  const [android, ios] = [w.targets.includes('android'), w.targets.includes('ios')];
  const facts = [
    ['stack', stackLabel(candidate, t), true],
    ['platforms', w.targets.map((target) => t(`pubw.target.${target}`)).join(' + ') || '—', true],
    ['androidPackage', androidPackage, android],
    ['iosBundle', iosBundleId, ios],
    ['version', version && buildNumber ? `${version} (${buildNumber})` : version, android || ios],
  ] as const;
  return (
    <fieldset className="stack airy" disabled={w.busy}>
      <dl className="import-facts">
        {facts
          .filter(([, , isShown]) => isShown)
          .map(([name, value]) => (
            <Fragment key={name}>
              <dt>{t(`pubw.fact.${name}`)}</dt>
              <dd>{value || <span className="muted">{t('pubw.fact.unread')}</span>}</dd>
            </Fragment>
          ))}
        <dt>{t('pubw.name')}</dt>
        <dd>
          <TextField
            aria-label={t('pubw.name')}
            maxLength={longestName}
            value={w.name}
            onChange={({ target }) => w.setName(target.value)}
          />
        </dd>
        <StoreAccountPills targets={w.targets} loggedIn={loggedIn} />
      </dl>
      {android && <SigningQuestions answers={w.signing} onChange={w.setSigning} />}
    </fieldset>
  );
}
