import type { PublishKey, PublishTranslate } from '../../../../release/progress/os-texts.ts';
import { chooseFocus, type FocusInput } from '../focus-input.ts';
import { cardWords } from './card-words.ts';
import type { FocusCardSpec } from './focus-card-spec.ts';
import { releaseCard } from './release-card.ts';
import { storeCard } from './store-card.ts';

export function focusCardFor(input: FocusInput, t: PublishTranslate): FocusCardSpec | undefined {
  if (input.building)
    return {
      sign: 'working',
      title: t('focus.h.building'),
      text: (input.hasBackend ? t('pubb.buildingServer') : '') + t(afterBuildKey(input)),
      link: input.reviewPending ? cardWords(t, 'settings').reviewerInfo : undefined,
    };
  if (input.fixing) return { sign: 'working', title: t('focus.fixingTitle'), text: t('pubb.autoFixing') };
  const focus = chooseFocus(input);
  if (focus === 'backend') return backendCard(input, t);
  if (focus === 'release' && input.release) return releaseCard(input.release, input.codeAhead, t);
  if (focus === 'store') return storeCard(input, t);
  return input.state === 'off' ? { sign: 'empty', title: t('focus.h.off') } : undefined;
}

/** That a build goes on by itself is only promised when it is known that nothing is missing. */
function afterBuildKey({ os, reviewPending, release, cloudUpload }: FocusInput): PublishKey {
  if (reviewPending) return 'pubb.buildingHintIosReview';
  const isKnownAtApple = Boolean(release?.ascAppId || release?.sharedAccount);
  if (os === 'android' || reviewPending === undefined || !isKnownAtApple) return 'pubb.buildingHintAndroid';
  return cloudUpload ? 'pubb.buildingHintIosCloud' : 'pubb.buildingHintIos';
}

function backendCard({ backend, deploying }: FocusInput, t: PublishTranslate): FocusCardSpec {
  const { says, button, link } = cardWords(t, 'backend');
  if (deploying) return { ...says('working', 'backendDeploying', 'waitTova'), link: link() };
  const text = !backend?.lastAt ? 'backendNever' : backend.envAfter > 0 ? 'backendEnv' : 'backendCode';
  const n = backend?.envAfter || backend?.codeAfter;
  return { ...says('due', 'backend', text, { n }), primary: button('deploy', 'deploy'), link: link() };
}
