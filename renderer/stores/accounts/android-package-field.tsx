import { useId, useState } from 'react';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button } from '../../ui/controls/button.tsx';
import { useAction } from '../../ui/hooks/use-action.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';
import { useT } from '../../ui/language/locale.ts';
import { LineFold } from '../../ui/lists/line-fold.tsx';
import { Failure } from '../../ui/notices/failure.tsx';

const androidPackagePattern = /^[a-z][a-z0-9_]*(\.[a-z][a-z0-9_]*)+$/;

interface FieldProps {
  projectId: string;
  /** A submission has reached the store under this name. */
  locked: boolean;
  disabled: boolean;
  onSaved(): void;
}

/** The app's identity on Google Play, in a fold; nothing for a project that has none. */
export function AndroidPackageField({ projectId, locked, disabled, onSaved }: FieldProps) {
  const t = useT(releaseMessages);
  const id = useId();
  const stored = useLoaded(projectId, () => velmora.storePackageGet(projectId));
  const [typed, setTyped] = useState<string>();
  const save = useAction(async (name: string) => {
    stored.replace(await velmora.storePackageSet(projectId, name));
    setTyped(undefined);
    onSaved();
  });
  const saved = stored.value?.package;
  if (!saved) return null;
  const name = (typed ?? saved).trim();
  const valid = androidPackagePattern.test(name);
  const hint = name && !valid ? 'store.packageInvalid' : 'store.packageHint';
  return (
    <LineFold label={t('store.appIdentity')} sum={<code>{saved}</code>}>
      <div className="inside stack">
        <div className="acts package-name">
          <label htmlFor={id}>{t('store.package')}</label>
          <input
            id={id}
            className="input"
            spellCheck={false}
            value={typed ?? saved}
            disabled={disabled || locked || save.busy}
            onChange={({ target }) => setTyped(target.value)}
          />
          {!locked && (
            <Button
              busy={save.busy}
              disabled={disabled || !valid || name === saved}
              onClick={() => save.run(name)}
            >
              {t('common.save')}
            </Button>
          )}
        </div>
        <p className="remark">{t(locked ? 'store.packageLocked' : hint)}</p>
        <Failure error={save.error} />
      </div>
    </LineFold>
  );
}
