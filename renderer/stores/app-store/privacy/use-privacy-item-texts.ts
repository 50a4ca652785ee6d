import type { PrivacyItem } from '../../../../shared/records/publishing/store-choices.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { listed } from '../../../ui/labels/listed.ts';
import { useT } from '../../../ui/language/locale.ts';
import { dotted } from '../../pieces/release-words.ts';
import { privacyGroupOfType } from '../listing/rules/listing-sections.ts';

/** An entry of App Privacy in words: which data, and what it is used for. */
export function usePrivacyItemTexts() {
  const t = useT(releaseMessages);
  return {
    dataOf: ({ category }: Pick<PrivacyItem, 'category'>) => t.word(`as.data.${category}`),
    hintOf: ({ category }: Pick<PrivacyItem, 'category'>) =>
      category in privacyGroupOfType ? t(`as.dataHint.${category}`) : '',
    purposesOf: ({ purposes, linked }: PrivacyItem) =>
      dotted(
        listed(purposes.map((purpose) => t.word(`as.purpose.${purpose}`))),
        t(linked ? 'as.linked' : 'as.notLinked'),
      ),
  };
}
