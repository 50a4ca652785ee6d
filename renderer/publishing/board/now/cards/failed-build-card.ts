import { failureReason, fixRefusal } from '../../../builds/build-failure.ts';
import { escalationReportText } from '../../../builds/escalation.ts';
import type { FocusInput } from '../focus-input.ts';
import type { Card, CardWords } from './card-words.ts';

/** Who can do something about a build that failed: the person's account, Tova's makers, a new build or the agent. */
export function failedBuildCard(input: FocusInput, words: CardWords): Card {
  const { build, codeSince, autoStopped, escalate } = input;
  const { t, button, link } = words;
  const seeError = link('focus.h.seeError');
  if (escalate && build) {
    const { buttons, ...card } = escalationCard(input, build, words);
    return { ...card, buttons: [...buttons, seeError] };
  }
  const refusal = build && fixRefusal(build, codeSince);
  if (refusal)
    return { text: t(`focus.h.${refusal}Text`), buttons: [button('focus.h.rebuild', 'build'), seeError] };
  const buttons = [button('pubb.fixTova', 'fix'), seeError];
  if (autoStopped) return { title: t('focus.h.autoStoppedTitle'), text: t('focus.h.autoStopped'), buttons };
  return { text: (build && failureReason(build)) || t('focus.h.failedText'), buttons };
}

function escalationCard(
  { escalate, os, project }: FocusInput,
  build: NonNullable<FocusInput['build']>,
  { t, button }: CardWords,
) {
  const reason = failureReason(build);
  const why = reason && t('focus.h.escalateReason', { reason });
  const report = escalationReportText({ project, os, build }, t);
  const send = button('focus.h.sendReport', 'report');
  if (escalate === 'team')
    return { report, title: t('focus.h.escalate'), text: t('focus.h.escalateText') + why, buttons: [send] };
  const text = t(os === 'ios' ? 'focus.h.escalateOwnTextIos' : 'focus.h.escalateOwnTextAndroid') + why;
  const check = button('focus.h.checkAccount', { open: 'settings' });
  return { report, title: t('focus.h.escalateOwn'), text, buttons: [check, send] };
}
