import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { TextField } from '../../../ui/controls/field.tsx';
import { useT } from '../../../ui/language/locale.ts';
import type { FoundProps } from './found-props.ts';

/** What the product will be called here and in the stores. */
export function NameField({ wizard }: Pick<FoundProps, 'wizard'>) {
  const t = useT(publishMessages);
  return (
    <TextField
      aria-label={t('pubw.name')}
      maxLength={60}
      value={wizard.name}
      onChange={({ target }) => wizard.setName(target.value)}
    />
  );
}
