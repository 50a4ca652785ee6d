import { useState } from 'react';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { useT } from '../../../ui/language/locale.ts';
import { LineFold } from '../../../ui/lists/line-fold.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import { Sign } from '../../../ui/signs/sign.tsx';

/** For an app that was registered in App Store Connect by hand. */
export function AscAppIdField({ project: { id }, disabled }: { project: ProjectRecord; disabled: boolean }) {
  const t = useT(releaseMessages);
  const saved = useLoaded(id, async () => (await velmora.cloudAppGet(id))?.app.asc_app_id ?? '');
  const [typed, setTyped] = useState<string>();
  const shown = typed ?? saved.value ?? '';
  const save = useAction(async () => {
    const app = await velmora.storeAppSet(id, shown.trim() || null);
    saved.replace(app.asc_app_id ?? '');
    setTyped(undefined);
  });
  const locked = disabled || saved.state !== 'loaded';
  return (
    <div className="lines">
      <LineFold label={t('store.ascAppIdManual')} sum={saved.value}>
        <form
          className="inside stack"
          onSubmit={(event) => {
            event.preventDefault();
            save.run();
          }}
        >
          <div className="acts">
            <label className="asc-app-id">
              <Sign is={saved.value ? 'passed' : 'empty'} />
              {t('store.ascAppId')}
              <input
                className="input"
                inputMode="numeric"
                placeholder={t('store.ascAppIdPlaceholder')}
                value={shown}
                disabled={locked || save.busy}
                onChange={({ target }) => setTyped(target.value)}
              />
            </label>
            <Button type="submit" busy={save.busy} disabled={locked || shown.trim() === saved.value}>
              {t('common.save')}
            </Button>
          </div>
          <Failure error={saved.error}>
            <LinkButton onClick={saved.reload}>{t('apple.retry')}</LinkButton>
          </Failure>
          <Failure error={save.error} />
        </form>
      </LineFold>
    </div>
  );
}
