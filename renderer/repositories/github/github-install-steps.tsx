/*
 * Walks a signed-in person through granting repositories on GitHub, either as a three-step list
 * with the second step current or as one line below a list that lacks something. Both variants
 * open the same install page through `openGithubInstall` and offer the same picture guide through
 * `InstallHelp`. Nothing here reloads the repositories: `useGithubRepos` does that when the window
 * gets the focus back.
 */
import { useState } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { Button, LinkButton } from '../../ui/controls/button.tsx';
import { Icon } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { AppInstallGuide } from '../guides/app-install-guide.tsx';
import { openGithubInstall } from './use-github.ts';

/** For somebody who is signed in and has granted no repository yet. */
export function GithubInstallSteps() {
  const t = useT(publishMessages);
  return (
    <ol className="github-steps">
      <li className="muted">
        <Icon name="tick" />
        {t('gh.step1')}
      </li>
      <li aria-current="step">
        <span>2</span>
        <div>
          <b>{t('gh.step2')}</b>
          <ul className="muted">
            {([1, 2, 3] as const).map((step) => (
              <li key={step}>{t(`gh.how${step}`)}</li>
            ))}
          </ul>
          <p className="ways">
            <Button look="primary" size="small" onClick={openGithubInstall}>
              {t('gh.pickRepos')} ↗
            </Button>
            <InstallHelp />
          </p>
        </div>
      </li>
      <li className="faint">
        <span>3</span>
        {t('gh.step3')}
      </li>
    </ol>
  );
}

/**
 * For a list that already has entries: the way to grant more, without repeating the steps.
 */
export function GithubMissingRepos() {
  const t = useT(publishMessages);
  return (
    <p className="ways muted small">
      {t('gh.missing')}
      <LinkButton onClick={openGithubInstall}>{t('gh.addRepos')} ↗</LinkButton>·<InstallHelp />
    </p>
  );
}

/**
 * Holds its own `open` state, so the guide is mounted only while it is shown and its callers need
 * to know nothing about it.
 */
function InstallHelp() {
  const t = useT(publishMessages);
  const [open, setOpen] = useState(false);
  return (
    <>
      <LinkButton onClick={() => setOpen(true)}>{t('pubw.repoHelp')}</LinkButton>
      {open && <AppInstallGuide onClose={() => setOpen(false)} />}
    </>
  );
}
