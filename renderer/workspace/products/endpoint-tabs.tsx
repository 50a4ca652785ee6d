import './endpoint-tabs.css';
import { endpointMode } from '../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { classes } from '../../ui/controls/classes.ts';
import { useT } from '../../ui/language/locale.ts';
import { KindTag } from '../../ui/lists/marks.tsx';
import { endpointLabelKey } from './endpoint-kind.ts';
import { openProject } from './open-project.ts';

interface EndpointTabsProps {
  endpoints: readonly ProjectRecord[];
  currentId?: string;
}

/** Switches between the sides of a product; nothing for a product with one. */
export function EndpointTabs({ endpoints, currentId }: EndpointTabsProps) {
  const t = useT(workspaceMessages);
  if (endpoints.length <= 1) return null;
  const byMode = Map.groupBy(endpoints, endpointMode);
  return (
    <div className="ep-rows" role="tablist" aria-label={t('workspace.endpoints')}>
      {endpoints.map((record) => (
        <button
          key={record.id}
          type="button"
          role="tab"
          aria-selected={record.id === currentId}
          className={classes(record.id === currentId && 'on')}
          onClick={(event) => {
            event.stopPropagation();
            openProject(record);
          }}
        >
          <KindTag kind={endpointMode(record)}>
            <span className="cut">
              {t(endpointLabelKey(record))}
              {byMode.get(endpointMode(record))?.length !== 1 && ` · ${record.name}`}
            </span>
          </KindTag>
        </button>
      ))}
    </div>
  );
}
