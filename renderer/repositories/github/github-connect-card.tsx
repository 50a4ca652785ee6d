import './github.css';
import type { GithubAccountState } from '../../../shared/bridge/areas/git.ts';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button } from '../../ui/controls/button.tsx';
import { useAction } from '../../ui/hooks/use-action.ts';
import { GithubMark } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { ErrorNotice } from '../../ui/notices/notice.tsx';
import { GithubDeviceCode } from './github-device-code.tsx';
import { GithubRepoPicker, type RepoChoice } from './github-repo-picker.tsx';

export interface GithubConnectCardProps extends RepoChoice {
  /** Both from `useGithubState`. */
  st?: GithubAccountState;
  setSt: (state: GithubAccountState) => void;
}

/** Signs in with GitHub and offers the granted repositories. Absent where that can't be: then a token is the way. */
export function GithubConnectCard({ st, setSt, ...choice }: GithubConnectCardProps) {
  const t = useT(publishMessages);
  const { run, busy, error } = useAction((act: () => Promise<GithubAccountState>) => act().then(setSt));
  if (!st || (st.unavailable && !st.connected)) return null;
  return (
    <section className="github-card">
      {st.connected ? (
        <GithubRepoPicker {...choice} login={st.login} onOut={() => run(velmora.githubDisconnect)} />
      ) : st.pending ? (
        <GithubDeviceCode
          code={st.pending.userCode}
          uri={st.pending.uri}
          onCancel={() => run(velmora.githubCancel)}
        />
      ) : (
        <div className="github-hero">
          <GithubMark size={28} />
          <p>
            <b>{t('gh.heroTitle')}</b>
            <small role="status">{t(st.error ? `gh.err.${st.error}` : 'gh.loginHint')}</small>
          </p>
          <Button
            look={choice.selected ? 'soft' : 'primary'} // an address that is typed leads on by itself
            busy={busy}
            onClick={() => run(velmora.githubStart)}
          >
            {!busy && <GithubMark size={14} />}
            {t('gh.login')}
          </Button>
        </div>
      )}
      <ErrorNotice error={error} />
    </section>
  );
}
