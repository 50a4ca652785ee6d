import { useState } from 'react';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { SettingRow } from '../../ui/controls/field.tsx';
import { writeStored } from '../../ui/hooks/stored.ts';
import { useT } from '../../ui/language/locale.ts';
import { CustomSelect } from '../../ui/menus/select.tsx';
import { claudePermKey, claudePermModes, readClaudePerm } from './claude-perm.ts';
import { useClaudeCodeAvail } from './use-claude-code-avail.ts';

/** What the terminal agent may do without asking. */
export function ClaudePermSetting() {
  const t = useT(workspaceMessages);
  const [mode, setMode] = useState(readClaudePerm);
  if (!useClaudeCodeAvail()) return null;
  return (
    <section>
      <h4>{t('ccperm.section')}</h4>
      <SettingRow label={t('ccperm.label')} hint={t(`ccperm.hint.${mode}`)}>
        <CustomSelect
          ariaLabel={t('ccperm.label')}
          value={mode}
          options={claudePermModes.map((value) => ({ value, label: t(`ccperm.${value}`) }))}
          onChange={(chosen) => {
            writeStored(claudePermKey, chosen);
            setMode(chosen);
          }}
        />
      </SettingRow>
    </section>
  );
}
