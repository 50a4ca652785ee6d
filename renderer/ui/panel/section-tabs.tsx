import type { MessageKey, Translate } from '../../../shared/messages/translate.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { releaseMessages } from '../../messages/release/release-messages.ts';
import { Tabs } from '../controls/choices.tsx';

interface SectionTabsProps<Key extends string> {
  tabs: readonly { key: Key; label: string; hint: string }[];
  value: Key;
  onChange(key: NoInfer<Key>): void;
}

/** The tabs of a panel, each with what is found behind it. */
export function SectionTabs<Key extends string>({ tabs, value, onChange }: SectionTabsProps<Key>) {
  const choices = tabs.map(({ key, label, hint }) => ({
    value: key,
    title: hint,
    label: (
      <>
        {label}
        <small className="faint cut">{hint}</small>
      </>
    ),
  }));
  return (
    <Tabs
      label={tabs.map(({ label }) => label).join(' · ')}
      choices={choices}
      value={value}
      onChange={onChange}
    />
  );
}

export const stripTrailingNote = (label: string): string => label.replace(/\s*[(（][^()（）]*[)）]\s*$/, '');

/** Code that was brought in looks after its data itself. */
export const offersDatabase = ({ template }: ProjectRecord): boolean => template !== 'external';

export const settingsHint = (
  t: Translate<MessageKey<typeof releaseMessages>>,
  project: ProjectRecord,
): string =>
  [t('settings.langs'), t('settings.env'), ...(offersDatabase(project) ? [t('tab.db')] : []), t('tab.git')]
    .map(stripTrailingNote)
    .join(' · ');
