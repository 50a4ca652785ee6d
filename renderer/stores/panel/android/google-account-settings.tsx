import '../../accounts/accounts.css';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { announceReleaseChange } from '../../../release/caches/release-change.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { Radios } from '../../../ui/controls/choices.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { LineFold } from '../../../ui/lists/line-fold.tsx';
import { Says } from '../../../ui/signs/sign.tsx';
import { AndroidPackageField } from '../../accounts/android-package-field.tsx';
import { StoreCredentialEditor } from '../../accounts/google/store-credential-editor.tsx';
import type { StorePanel } from '../state/use-store-panel.ts';

/** Which account the app is released with, and under which name. */
export function GoogleAccountSettings({ panel, onBack }: { panel: StorePanel; onBack(): void }) {
  const t = useT(releaseMessages);
  const { project, ownGoogle, hostedGoogle, googleReady, useShared, running } = panel;
  const announce = () => announceReleaseChange(project.id);
  const described = (title: string, hint: string) => (
    <span>
      <b>{title}</b>
      <small>{hint}</small>
    </span>
  );
  return (
    <section
      id="store-account-settings"
      className="store-account stack airy"
      aria-label={t('store.accountSettings')}
    >
      <div className="stack">
        <h3>{t('store.accountSettings')}</h3>
        <p className="muted">{t('store.accountIntro')}</p>
      </div>
      <div className="stack">
        {ownGoogle && <Says sign="passed" title={t('store.ownBound', { label: ownGoogle.label })} />}
        {!ownGoogle && hostedGoogle && (
          <Radios
            choices={[
              {
                value: 'shared',
                label: described(t('store.sharedUse'), `${hostedGoogle.label} · ${t('store.sharedHint')}`),
              },
              { value: 'own', label: described(t('store.bindOwn'), t('store.bindOwnHint')) },
            ]}
            value={useShared ? 'shared' : 'own'}
            disabled={running}
            onChange={(account) => panel.setUseShared(account === 'shared')}
          />
        )}
        {(ownGoogle || !googleReady) && (
          <StoreCredentialEditor
            credential={ownGoogle}
            disabled={running}
            onChange={(credentials) => {
              panel.setCredentials(credentials);
              announce();
            }}
          />
        )}
      </div>
      <div className="lines">
        <LineFold label={t('store.accountHelp')}>
          <p className="inside">{t('store.accountPurpose')}</p>
        </LineFold>
        <AndroidPackageField
          projectId={project.id}
          locked={panel.packageLocked}
          disabled={running}
          onSaved={announce}
        />
      </div>
      <div className="acts">
        <Button
          look={googleReady ? 'primary' : 'plain'}
          disabled={!ownGoogle && !hostedGoogle}
          onClick={() => {
            panel.setUseShared(true);
            onBack();
          }}
        >
          {t(!googleReady && hostedGoogle ? 'store.backWithHosted' : 'store.backToRelease')}
        </Button>
      </div>
    </section>
  );
}
