import './sections.css';
import { useState } from 'react';
import { localeNames, locales } from '../../../shared/messages/languages.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button } from '../../ui/controls/button.tsx';
import { Check } from '../../ui/controls/field.tsx';
import { useAction } from '../../ui/hooks/use-action.ts';
import { useT } from '../../ui/language/locale.ts';
import { Ledger } from '../../ui/lists/ledger.tsx';
import { Failure } from '../../ui/notices/failure.tsx';
import {
  choiceKey,
  type LanguageChoice,
  languageNames,
  storedChoice,
  toggleLanguage,
} from '../language-choice.ts';

interface ProjectLanguagesSectionProps {
  project: ProjectRecord;
  disabled: boolean;
  /** Without it nobody would write the new texts, so nothing can be applied. */
  onRequestChat?: (text: string) => void;
}

export function ProjectLanguagesSection({ project, disabled, onRequestChat }: ProjectLanguagesSectionProps) {
  const t = useT(releaseMessages);
  const stored = storedChoice(project);
  const storedKey = choiceKey(stored);
  const [edit, setEdit] = useState<{ of: string; choice: LanguageChoice }>();
  const choice = edit?.of === storedKey ? edit.choice : stored;
  const choose = (next: LanguageChoice) => setEdit({ of: storedKey, choice: next });
  const { chosen, first } = choice;
  const changed = choiceKey(choice) !== storedKey;
  const apply = useAction(async () => {
    await velmora.setProjectLanguages(project.id, [...chosen], first);
    onRequestChat?.(t('langs.chatMsg', { langs: languageNames(chosen), def: localeNames[first] }));
  });
  const locked = disabled || apply.busy;
  return (
    <>
      <p className="muted">{t('langs.intro')}</p>
      <Ledger className="languages" aria-label={t('langs.title')}>
        {locales.map((language) => (
          <li key={language}>
            <Check
              checked={chosen.includes(language)}
              disabled={locked}
              onChange={() => choose(toggleLanguage(choice, language))}
            >
              {localeNames[language]}
            </Check>
            {chosen.includes(language) && (
              <label className="default">
                <input
                  type="radio"
                  name={`default-language-${project.id}`}
                  checked={first === language}
                  disabled={locked}
                  onChange={() => choose({ chosen, first: language })}
                />
                {t('langs.default')}
              </label>
            )}
          </li>
        ))}
      </Ledger>
      <div className="spread">
        <small className="faint">
          {t(!changed ? 'langs.unchanged' : onRequestChat ? 'langs.hint' : 'busy.aiWorking')}
        </small>
        <Button
          size="small"
          look="primary"
          busy={apply.busy}
          disabled={disabled || !changed || !onRequestChat}
          onClick={apply.run}
        >
          {t('langs.apply')}
        </Button>
      </div>
      <Failure error={apply.error} />
    </>
  );
}
