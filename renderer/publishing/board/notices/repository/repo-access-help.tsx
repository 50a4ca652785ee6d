import { useEffect, useRef, useState } from 'react';
import type { GithubAccountState } from '../../../../../shared/bridge/areas/git.ts';
import { publishMessages } from '../../../../../shared/messages/publish/publish-messages.ts';
import { GithubDeviceCode } from '../../../../repositories/github/github-device-code.tsx';
import { openGithubInstall, useGithubState } from '../../../../repositories/github/use-github.ts';
import { repoHostLinks } from '../../../../repositories/repo-host-links.ts';
import { githubHost, repoHostOf } from '../../../../repositories/repo-url.ts';
import { velmora } from '../../../../ui/bridge.ts';
import { Button, LinkButton } from '../../../../ui/controls/button.tsx';
import { Fold } from '../../../../ui/controls/fold.tsx';
import { useAction } from '../../../../ui/hooks/use-action.ts';
import { GithubMark } from '../../../../ui/icons/icon.tsx';
import { useT } from '../../../../ui/language/locale.ts';
import { OutsideLink } from '../../../../ui/links/outside-links.tsx';
import { Failure } from '../../../../ui/notices/failure.tsx';
import { RepoTokenForm, type RepoTokenFormProps } from './repo-token-form.tsx';

interface RepoAccessHelpProps extends RepoTokenFormProps {
  projectId: string;
  repoUrl?: string;
  retry(): unknown;
}

/** The way back into a repository that refuses us: signing in where that can be, else a token. */
export function RepoAccessHelp({ repoUrl = '', onToken, ...signIn }: RepoAccessHelpProps) {
  const t = useT(publishMessages);
  const [account, setAccount] = useGithubState();
  const host = repoHostOf(repoUrl);
  const byToken = (
    <div className="stack">
      <RepoTokenForm disabled={signIn.disabled} onToken={onToken} />
      <p>
        <OutsideLink href={repoHostLinks(host).token}>{t('pubw.tokenOpen')} ↗</OutsideLink>
      </p>
    </div>
  );
  if (host !== githubHost || !account || (account.unavailable && !account.connected)) return byToken;
  return (
    <>
      <GithubAccess {...signIn} account={account} setAccount={setAccount} />
      <Fold summary={t('pubb.access.useToken')}>{byToken}</Fold>
    </>
  );
}

interface GithubAccessProps extends Pick<RepoAccessHelpProps, 'projectId' | 'disabled' | 'retry'> {
  account: GithubAccountState;
  setAccount(account: GithubAccountState): void;
}

/** Projects that were retried with the account. A retry takes the notice away, and its failure draws a new one. */
const triedWithAccount = new Set<string>();

function GithubAccess({ projectId, disabled, retry, account, setAccount }: GithubAccessProps) {
  const t = useT(publishMessages);
  const [tried] = useState(() => triedWithAccount.has(projectId));
  useEffect(() => {
    triedWithAccount.delete(projectId);
  }, [projectId]);
  const change = useAction((act: () => Promise<GithubAccountState>) => act().then(setAccount));
  const withAccount = useAction(async () => {
    if (!(await velmora.publishUseGithub(projectId))) return;
    triedWithAccount.add(projectId);
    retry();
  });
  useAfterSignIn(account, withAccount.run);

  return (
    <>
      {account.connected ? (
        <>
          <p className="muted">
            {t(tried ? 'pubb.access.stillNo' : 'pubb.access.loggedIn', { login: account.login })}
          </p>
          <div className="acts">
            <Button look="primary" disabled={disabled} busy={withAccount.busy} onClick={withAccount.run}>
              <GithubMark size={14} />
              {t('pubb.access.useLogin')}
            </Button>
            <LinkButton onClick={openGithubInstall}>{t('pubb.access.grant')} ↗</LinkButton>
          </div>
        </>
      ) : account.pending ? (
        <GithubDeviceCode
          code={account.pending.userCode}
          uri={account.pending.uri}
          onCancel={() => change.run(velmora.githubCancel)}
        />
      ) : (
        <>
          <p className="muted">{t(account.error ? `gh.err.${account.error}` : 'pubb.access.needLogin')}</p>
          <div className="acts">
            <Button
              look="primary"
              disabled={disabled}
              busy={change.busy}
              onClick={() => change.run(velmora.githubStart)}
            >
              <GithubMark size={14} />
              {t('gh.login')}
            </Button>
          </div>
        </>
      )}
      <Failure error={change.error || withAccount.error} />
    </>
  );
}

/** Once, when a sign-in that was seen waiting has succeeded. */
function useAfterSignIn({ pending, connected }: GithubAccountState, goOn: () => unknown): void {
  const wasPending = useRef(false);
  useEffect(() => {
    if (pending) wasPending.current = true;
    if (!connected || !wasPending.current) return;
    wasPending.current = false;
    goOn();
  }, [pending, connected, goOn]);
}
