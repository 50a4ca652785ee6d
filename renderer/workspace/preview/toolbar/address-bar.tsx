import { type KeyboardEvent, useState } from 'react';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { isComposing } from '../../../ui/controls/input/is-composing.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { Caret } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { MenuItem } from '../../../ui/menus/menu.tsx';
import { ToolbarMenu } from '../../../ui/menus/toolbar-menu.tsx';
import { useEndpoint } from '../../state/endpoint.ts';
import { navigatePreview, openFileView } from '../preview-actions.ts';

interface AddressBarProps {
  projectId: string;
}

export function PreviewAddressBar(list: AddressBarProps) {
  const t = useT(workspaceMessages);
  const path = useEndpoint('framePath') ?? '/';
  const [typed, setTyped] = useState<{ over: string; text: string }>();
  if (typed && typed.over !== path) setTyped(undefined);

  const press = (event: KeyboardEvent<HTMLInputElement>) => {
    if (isComposing(event.nativeEvent) || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    event.stopPropagation();
    if (event.key === 'Enter') navigatePreview(event.currentTarget.value.trim().replace(/^\/?/, '/'));
    setTyped(undefined);
    event.currentTarget.blur();
  };
  return (
    <div className="addr">
      <input
        value={typed?.text ?? path}
        spellCheck={false}
        aria-label={t('preview.addr')}
        placeholder={t('preview.addrPlaceholder')}
        onFocus={(event) => event.target.select()}
        onChange={(event) => setTyped({ over: path, text: event.target.value })}
        onKeyDown={press}
      />
      <ToolbarMenu
        className="only pv-addr-toggle"
        label={<Caret open />}
        title={t('preview.addrList')}
        width={300}
      >
        <SiteList {...list} path={path} />
      </ToolbarMenu>
    </div>
  );
}

function SiteList({ projectId, path }: AddressBarProps & { path: string }) {
  const t = useT(workspaceMessages);
  const listing = useLoaded(projectId, () => velmora.sitePages(projectId));
  if (listing.state === 'loading') return <p>{t('file.loading')}</p>;
  const pages = listing.value?.pages ?? [];
  const docs = listing.value?.docs ?? [];
  if (pages.length + docs.length === 0) return <p>{t('preview.addrEmpty')}</p>;
  return (
    <>
      {pages.length > 0 && <p>{t('preview.addrPages')}</p>}
      {pages.map((page) => (
        <MenuItem key={page} checked={page === path} onSelect={() => navigatePreview(page)}>
          <code>{page}</code>
        </MenuItem>
      ))}
      {docs.length > 0 && <p>{t('preview.addrDocs')}</p>}
      {docs.map((doc) => (
        <MenuItem
          key={doc.path}
          icon="file"
          title={doc.path}
          end={doc.online ? `/${doc.online}` : t('preview.addrLocal')}
          onSelect={() => openFileView({ projectId, path: doc.path, online: doc.online })}
        >
          {doc.title}
        </MenuItem>
      ))}
    </>
  );
}
