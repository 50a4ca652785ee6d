import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { useT } from '../../../../ui/language/locale.ts';
import type { EnrolStep } from './enrolment.ts';
import { Mock, MockField, MockHot } from './mock.tsx';

const path = ['p1', 'p2', 'p3', 'p4', 'p5'] as const;

export function EnrolMock({ step }: { step: EnrolStep }) {
  const t = useT(releaseMessages);
  if (step === 's1')
    return (
      <Mock>
        <b>{t('enroll.mock.formTitle')}</b>
        <p>
          <MockField label={t('enroll.mock.last')}>Lin</MockField>
          <MockField label={t('enroll.mock.first')}>Mei</MockField>
          <em>{t('enroll.mock.nameNote')}</em>
        </p>
        <p>
          <MockField label={t('enroll.mock.region')}>{t('enroll.mock.regionVal')} ▾</MockField>
          <em>{t('enroll.mock.regionNote')}</em>
        </p>
        <p>
          <MockField label={t('enroll.mock.email')}>mei@example.com</MockField>
          <em>{t('enroll.mock.emailNote')}</em>
        </p>
      </Mock>
    );
  if (step === 's3')
    return (
      <Mock>
        <div className="mock-table enroll-same">
          <b>{t('enroll.mock.settings')}</b>
          <b>App Store</b>
          <b>Apple Developer</b>
          <span>↓</span>
          <span>↓</span>
          <span>↓</span>
          <MockHot>{t('enroll.mock.sameAcct')}</MockHot>
        </div>
      </Mock>
    );
  return step === 's4' && <Mock>{path.map((place) => t(`enroll.mock.${place}`)).join(' › ')}</Mock>;
}
