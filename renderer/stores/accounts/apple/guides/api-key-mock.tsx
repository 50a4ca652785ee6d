import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { Mock, MockField, MockHot } from './mock.tsx';

export type ManualStep = 1 | 2 | 3 | 4 | 5;

const sample = {
  keyId: '7KD4QX92MB',
  issuerId: '3f1c8a52-6d0e-4b7a-9c21-5e8b0d4f7a63',
  teamId: 'A1B2C3D4E5',
};

export function ApiKeyMock({ step }: { step: ManualStep }) {
  const t = useT(releaseMessages);
  const manualKeyMocks = {
    1: (
      <>
        <p>
          {t('apple.mock.users')} › {t('apple.mock.integrations')} › App Store Connect API
        </p>
        <p>
          <MockHot>{t('apple.mock.teamKeys')}</MockHot>
          {t('apple.mock.indivKeys')}
        </p>
      </>
    ),
    2: (
      <>
        <p>
          {t('apple.mock.teamKeys')}
          <MockHot>+</MockHot>
        </p>
        <b>{t('apple.mock.newKey')}</b>
        <p>
          <MockField label={t('apple.mock.name')}>
            <b>{t('apple.mock.keyName')}</b>
          </MockField>
        </p>
        <p>
          <MockField label={t('apple.mock.access')}>
            <MockHot>{t('apple.mock.admin')} ✓</MockHot>
            <span className="mock-pair">
              <span className="faint">{t('apple.mock.appManager')}</span> <em>{t('apple.mock.dontPick')}</em>
            </span>
          </MockField>
        </p>
        <p>
          <MockHot>{t('apple.mock.generate')}</MockHot>
        </p>
      </>
    ),
    3: (
      <p>
        <span>{t('apple.mock.keyName')}</span>
        <span>{sample.keyId}</span>
        <span>{t('apple.mock.admin')}</span>
        <span className="mock-pair">
          <MockHot>{t('apple.mock.download')}</MockHot> <em>{t('apple.mock.onlyOnce')}</em>
        </span>
      </p>
    ),
    4: (
      <>
        <p>
          Issuer ID
          <MockHot>{sample.issuerId}</MockHot>
          <span className="faint">{t('apple.mock.copy')}</span>
        </p>
        <div className="mock-table">
          <small>{t('apple.mock.name')}</small>
          <small>{t('apple.mock.keyId')}</small>
          <small>{t('apple.mock.access')}</small>
          <span>{t('apple.mock.keyName')}</span>
          <MockHot>{sample.keyId}</MockHot>
          <span>{t('apple.mock.admin')}</span>
        </div>
      </>
    ),
    5: (
      <>
        <b>{t('apple.mock.membership')}</b>
        <p>
          <MockField label={t('apple.mock.teamId')}>
            <MockHot>{sample.teamId}</MockHot>
          </MockField>
        </p>
      </>
    ),
  };
  return <Mock>{manualKeyMocks[step]}</Mock>;
}
