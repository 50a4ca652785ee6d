import './report.css';
import { useState } from 'react';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { classes } from '../../../ui/controls/classes.ts';
import { Caret, Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { toolLabel } from '../../events/tool-labels.ts';

type Tools = readonly { name: string; ok: boolean }[];

/** The steps of a turn behind their number. */
export function ToolSummary({ tools }: { tools: Tools }) {
  const t = useT(workspaceMessages);
  const [open, setOpen] = useState(false);
  return (
    <div className={classes('tools', open && 'open')}>
      <button type="button" className="tools-summary" aria-expanded={open} onClick={() => setOpen(!open)}>
        <Caret open={open} />
        {t(tools.length === 1 ? 'tools.summaryOne' : 'tools.summary', { n: tools.length })}
      </button>
      {open && <ToolGroups tools={tools} />}
      {open && tools.length > 3 && (
        <ol className="tool-order">
          {tools.map(({ name, ok }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the steps of a finished turn never change
            <li key={place} className={ok ? 'ok' : 'fail'}>
              {toolLabel(name, t)} {!ok && <Icon name="x" size={10} />}
            </li>
          ))}
        </ol>
      )}
    </div>
  );
}

function ToolGroups({ tools }: { tools: Tools }) {
  const t = useT(workspaceMessages);
  // By label: two tools that are called the same are the same step to the person.
  const groups = [...Map.groupBy(tools, ({ name }) => toolLabel(name, t))];
  return (
    <ul className="tool-groups">
      {groups.map(([label, calls]) => {
        const failed = calls.filter(({ ok }) => !ok).length;
        return (
          <li
            key={label}
            className={classes('pill', failed > 0 ? 'fail danger' : 'ok')}
            title={failed > 0 ? t('tools.failCount', { n: failed }) : undefined}
          >
            {failed > 0 && <Icon name="x" size={10} />}
            {calls.length > 1 ? `${label} ×${calls.length}` : label}
          </li>
        );
      })}
    </ul>
  );
}
