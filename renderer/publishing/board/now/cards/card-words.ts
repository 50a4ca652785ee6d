import type { MessageParams } from '../../../../../shared/messages/translate.ts';
import type { FocusRowKey } from '../../../../release/board/publish-focus.ts';
import type { PublishKey, PublishTranslate } from '../../../../release/progress/os-texts.ts';
import type { SignKind } from '../../../../ui/signs/sign-kind.ts';
import type { FocusAct } from './focus-card-spec.ts';

type NameIn<Key> = Key extends `focus.h.${infer Name}` ? Name : never;
type CardText = NameIn<PublishKey>;

/** The pieces of a card that speaks about `row`, from the names of its texts. */
export function cardWords(t: PublishTranslate, row: FocusRowKey) {
  const textOf = (name: CardText, params?: MessageParams) => t(`focus.h.${name}`, params);
  return {
    textOf,
    says: (sign: SignKind, title: CardText, text: CardText, params?: MessageParams) => ({
      sign,
      title: textOf(title, params),
      text: textOf(text, params),
    }),
    /** Without an act the button opens the row. */
    button: (name: CardText, act: FocusAct = { open: row }) => ({ label: textOf(name), act }),
    link: (name: CardText = 'details', open = row) => ({ label: textOf(name), open }),
    buildNew: { label: t('pubb.buildNew'), act: 'build' } as const,
    reviewerInfo: { label: t('pubb.prog.review'), open: 'settings' } as const,
  };
}
