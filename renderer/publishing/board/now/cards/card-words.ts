import { type NextThing, textValues, titleOf } from '../../../../../shared/release/next-thing.ts';
import type { OsFacts } from '../../../../../shared/release/os-facts.ts';
import type { FocusRowKey } from '../../../../release/board/publish-focus.ts';
import type { PublishKey, PublishTranslate } from '../../../../release/progress/os-texts.ts';
import type { FocusAct, FocusButton, FocusCardSpec } from './focus-card-spec.ts';

export interface Card extends Omit<Partial<FocusCardSpec>, 'primary' | 'others'> {
  /** In their order. */
  buttons?: readonly FocusButton[];
}

/** The pieces of a card that speaks about `row`: without an act, its buttons and links open that. */
export const cardWords = (t: PublishTranslate, row: FocusRowKey) => ({
  t,
  button: (label: PublishKey, act: FocusAct = { open: row }): FocusButton => ({ label: t(label), act }),
  link: (label: PublishKey = 'focus.h.details', act: FocusAct = { open: row }): FocusButton => ({
    label: t(label),
    act,
    quiet: true,
  }),
});

export type CardWords = ReturnType<typeof cardWords>;

/** A card without a title of its own bears the name of the next thing, and says what belongs to that. */
export function wholeCard(
  { buttons = [], ...card }: Card,
  next: NextThing,
  at: OsFacts,
  t: PublishTranslate,
): FocusCardSpec {
  const named = card.title === undefined && card.text === undefined;
  const text = named ? t(`focus.h.${next.is}Text` as PublishKey, textValues(at, t)) : card.text;
  const primary = buttons.find(({ quiet }) => !quiet);
  const others = buttons.filter((one) => one !== primary);
  return { sign: next.mark, title: titleOf(next, at, t), ...card, text, primary, others };
}
