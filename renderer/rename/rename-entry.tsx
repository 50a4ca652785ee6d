import { lazy, Suspense, useState } from 'react';
import { releaseMessages } from '../messages/release/release-messages.ts';
import { renameMessages } from '../messages/rename/rename-messages.ts';
import { useIosRelease } from '../stores/app-store/ios-release-context.ts';
import { velmora } from '../ui/bridge.ts';
import { LinkButton } from '../ui/controls/button.tsx';
import { useT } from '../ui/language/locale.ts';
import type { RenameDialogProps } from './rename-dialog.tsx';

const RenameDialog = lazy(async () => ({ default: (await import('./rename-dialog.tsx')).RenameDialog }));

/** Stands for the name's field once Apple knows the app. */
export function RenameEntry({ store }: Pick<RenameDialogProps, 'store'>) {
  const { projectId } = useIosRelease();
  const t = useT(renameMessages);
  const label = useT(releaseMessages)('iosr.name');
  const [product, setProduct] = useState<string>();
  const open = async () => {
    const projects = await velmora.listProjects().catch(() => []);
    setProduct(projects.find(({ id }) => id === projectId)?.name ?? store);
  };
  return (
    <div className="field rename-entry">
      <span>{label}</span>
      <p className="line">
        <b>{store || '—'}</b>
        <LinkButton onClick={open}>{t('rename.entry')}</LinkButton>
      </p>
      <small className="help">{t('rename.locked')}</small>
      {product !== undefined && (
        <Suspense>
          <RenameDialog store={store} product={product} onClose={() => setProduct(undefined)} />
        </Suspense>
      )}
    </div>
  );
}
