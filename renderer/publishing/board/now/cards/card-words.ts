import type { MessageParams } from '../../../../../shared/messages/translate.ts';
import type { FocusRowKey } from '../../../../release/board/publish-focus.ts';
import type { PublishKey, PublishTranslate } from '../../../../release/progress/os-texts.ts';
import type { FocusAct, FocusCardSpec } from './focus-card-spec.ts';

type NameIn<Key> = Key extends `focus.h.${infer Name}` ? Name : never;
type CardText = NameIn<PublishKey>;
/** Without a title or a text it has those of the next thing's name. */
export type Card = Partial<FocusCardSpec> & Pick<FocusCardSpec, 'sign'>;

/** The pieces of a card that speaks about `row`, from the names of its texts. */
export function cardWords(t: PublishTranslate, row: FocusRowKey) {
  const say = (name: CardText, params?: MessageParams) => t(`focus.h.${name}`, params);
  return {
    t,
    say,
    /** Without an act the button opens the row. */
    button: (name: CardText, act: FocusAct = { open: row }) => ({ label: say(name), act }),
    link: (name: CardText = 'details', open = row) => ({ label: say(name), open }),
    buildNew: { label: t('pubb.buildNew'), act: 'build' } as const,
    reviewerInfo: { label: t('pubb.prog.review'), open: 'settings' } as const,
  };
}

export type CardWords = ReturnType<typeof cardWords>;
