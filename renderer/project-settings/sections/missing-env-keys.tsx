import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { useT } from '../../ui/language/locale.ts';

/** The names that a check has asked for; a click puts one into the field. */
export function MissingEnvKeys({ names, onPick }: { names: readonly string[]; onPick(name: string): void }) {
  const t = useT(publishMessages);
  return (
    <p className="missing-keys awaits">
      {t('pubb.env.missing')}
      {names.map((name) => (
        <LinkButton key={name} onClick={() => onPick(name)}>
          <code>{name}</code>
        </LinkButton>
      ))}
    </p>
  );
}
