import type { PublishTranslate } from '../../../../release/progress/os-texts.ts';
import { chooseFocus, type FocusInput } from '../focus-input.ts';
import { cardWords } from './card-words.ts';
import type { FocusCardSpec } from './focus-card-spec.ts';
import { releaseCard } from './release-card.ts';
import { storeCard } from './store-card.ts';

export function focusCardFor(input: FocusInput, t: PublishTranslate): FocusCardSpec | undefined {
  if (input.building) return { sign: 'working', title: t('focus.h.building'), text: buildingText(input, t) };
  if (input.fixing) return { sign: 'working', title: t('focus.fixingTitle'), text: t('pubb.autoFixing') };
  const focus = chooseFocus(input);
  if (focus === 'backend') return backendCard(input, t);
  if (focus === 'release' && input.release) return releaseCard(input.release, input.codeAhead, t);
  if (focus === 'store') return storeCard(input, t);
  return input.state === 'off' ? { sign: 'empty', title: t('focus.h.off') } : undefined;
}

function buildingText(
  { os, hasBackend, reviewPending, cloudUpload }: FocusInput,
  t: PublishTranslate,
): string {
  const ios = reviewPending ? 'IosReview' : cloudUpload ? 'IosCloud' : 'Ios';
  return (
    (hasBackend ? t('pubb.buildingServer') : '') + t(`pubb.buildingHint${os === 'ios' ? ios : 'Android'}`)
  );
}

function backendCard({ backend, deploying }: FocusInput, t: PublishTranslate): FocusCardSpec {
  const { says, button, link } = cardWords(t, 'backend');
  if (deploying) return { ...says('working', 'backendDeploying', 'waitTova'), link: link() };
  const text = !backend?.lastAt ? 'backendNever' : backend.envAfter > 0 ? 'backendEnv' : 'backendCode';
  const n = backend?.envAfter || backend?.codeAfter;
  return { ...says('due', 'backend', text, { n }), primary: button('deploy', 'deploy'), link: link() };
}
