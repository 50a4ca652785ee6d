import { failureReason, fixRefusal } from '../../../builds/build-failure.ts';
import { escalationReportText } from '../../../builds/escalation.ts';
import type { FocusInput } from '../focus-input.ts';
import type { Card, CardWords } from './card-words.ts';
import type { FocusCardSpec } from './focus-card-spec.ts';

/** Who can do something about a build that failed: the person's account, Tova's makers, a new build or the agent. */
export function failedBuildCard(input: FocusInput, words: CardWords): Card {
  const { build, codeSince, autoStopped, escalate } = input;
  const { t, say, button, link } = words;
  const seen = { sign: 'failed', link: link('seeError') } as const;
  if (escalate && build) return { ...seen, ...escalationCard(input, build, words) };
  const refusal = build && fixRefusal(build, codeSince);
  if (refusal) return { ...seen, text: say(`${refusal}Text`), primary: button('rebuild', 'build') };
  const primary = { label: t('pubb.fixTova'), act: 'fix' } as const;
  if (autoStopped) return { ...seen, title: say('autoStoppedTitle'), text: say('autoStopped'), primary };
  return { ...seen, text: (build && failureReason(build)) || say('failedText'), primary };
}

function escalationCard(
  { escalate, os, project }: FocusInput,
  build: NonNullable<FocusInput['build']>,
  { t, say, button }: CardWords,
): Partial<FocusCardSpec> {
  const reason = failureReason(build);
  const why = reason && say('escalateReason', { reason });
  const report = escalationReportText({ project, os, build }, t);
  const send = button('sendReport', 'report');
  if (escalate === 'team')
    return { report, title: say('escalate'), text: say('escalateText') + why, primary: send };
  const text = say(os === 'ios' ? 'escalateOwnTextIos' : 'escalateOwnTextAndroid') + why;
  return {
    report,
    title: say('escalateOwn'),
    text,
    primary: button('checkAccount', { open: 'settings' }),
    second: send,
  };
}
