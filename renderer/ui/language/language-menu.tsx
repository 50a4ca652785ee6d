import { useRef, useState } from 'react';
import { localeNames, locales } from '../../../shared/messages/languages.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { Button } from '../controls/button.tsx';
import { Caret, Icon } from '../icons/icon.tsx';
import { MenuItem, Popover } from '../menus/menu.tsx';
import { setLocaleChoice, storedLocaleChoice, useLocale, useT } from './locale.ts';

/** The language button among the tools, with its drop-down. */
export function LanguageMenu() {
  const t = useT(workspaceMessages);
  const locale = useLocale();
  const button = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button
        ref={button}
        look="ghost"
        size="small"
        title={`${t('settings.langMenuTitle')} · ${localeNames[locale]}`}
        aria-label={t('settings.language')}
        aria-haspopup="menu"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      >
        <Icon name="globe" />
        <Caret open />
      </Button>
      <Popover
        anchor={button}
        open={open}
        onClose={() => setOpen(false)}
        role="menu"
        label={t('settings.language')}
      >
        <LanguageOptions onChosen={() => setOpen(false)} />
        <p>{t('settings.autoLangHint')}</p>
      </Popover>
    </>
  );
}

function LanguageOptions({ onChosen }: { onChosen: () => void }) {
  const t = useT(workspaceMessages);
  const current = localeNames[useLocale()];
  const chosen = storedLocaleChoice();
  return (['system', ...locales] as const).map((choice) => (
    <MenuItem
      key={choice}
      checked={choice === chosen}
      lang={choice === 'system' ? undefined : choice}
      end={choice === 'system' ? current : undefined}
      onSelect={() => {
        setLocaleChoice(choice);
        onChosen();
      }}
    >
      {choice === 'system' ? t('settings.followDevice') : localeNames[choice]}
    </MenuItem>
  ));
}
