/*
 * Lets a signed-in person choose one of the repositories granted on GitHub. `GithubRepoPicker`
 * loads them and shows the spinner, the error, the install steps for an empty list, or `RepoList`.
 * The choice itself is not kept here: `selected` comes down from the form, and `onPick` hands the
 * whole repository back up. Only the search text and the memory of an automatic pick are local to
 * the list.
 */
import { useEffect, useId, useRef, useState } from 'react';
import type { GithubRepo } from '../../../shared/bridge/areas/git.ts';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { TextField } from '../../ui/controls/field.tsx';
import { SpinnerLine } from '../../ui/controls/tide.tsx';
import { GithubMark, Icon } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { ErrorNotice } from '../../ui/notices/notice.tsx';
import { GithubInstallSteps, GithubMissingRepos } from './github-install-steps.tsx';
import { useGithubRepos } from './use-github.ts';

export interface RepoChoice {
  /** The address of the repository that the form names; empty for none. */
  selected: string;
  /**
   * Called for a click and also without one, when a single repository is granted.
   */
  onPick: (repo: GithubRepo) => void;
}

export function GithubRepoPicker({
  login,
  onOut,
  ...choice
}: RepoChoice & { login: string; onOut: () => void }) {
  const t = useT(publishMessages);
  // `repos` is undefined until a load has given a value, which is different from an empty list:
  // undefined shows no list at all, empty shows the install steps.
  const { state, value: repos, error } = useGithubRepos();
  return (
    <>
      <p className="ways">
        <GithubMark size={14} />
        <span className="cut">{t('gh.connectedAs', { login })}</span>
        <LinkButton look="quiet" onClick={onOut}>
          {t('gh.logout')}
        </LinkButton>
      </p>
      {state === 'loading' && <SpinnerLine>{t('gh.loadingRepos')}</SpinnerLine>}
      <ErrorNotice error={error && t('gh.err.network')} />
      {repos && (repos.length === 0 ? <GithubInstallSteps /> : <RepoList repos={repos} {...choice} />)}
    </>
  );
}

function RepoList({ repos, selected, onPick }: RepoChoice & { repos: GithubRepo[] }) {
  const t = useT(publishMessages);
  // Serves twice: as the label of the radio group and as the `name` that its inputs share, so that
  // two lists on one page do not become one group.
  const titleId = useId();
  const [search, setSearch] = useState('');
  // Six repositories show no search field, seven do. Should a reload shorten the list to six, the
  // field goes and `wanted` turns empty with it; otherwise a forgotten search would go on hiding
  // rows. An empty `wanted` matches every name.
  const isLong = repos.length > 6;
  const wanted = isLong ? search.trim().toLowerCase() : '';

  const only = repos.length === 1 ? repos[0] : undefined;
  // The address that was picked without a click. As a ref it outlives renders without causing one.
  // When the person clears the choice afterwards, `selected` is empty again, and without this
  // memory the effect would put the same repository straight back.
  const pickedAlone = useRef<string>(undefined);
  useEffect(() => {
    if (!only || selected || pickedAlone.current === only.url) return;
    pickedAlone.current = only.url;
    onPick(only);
  }, [only, selected, onPick]);

  return (
    <>
      <b id={titleId}>{t('gh.pickTitle')}</b>
      {isLong && (
        <TextField
          placeholder={t('gh.search')}
          aria-label={t('gh.search')}
          value={search}
          onChange={({ target }) => setSearch(target.value)}
          // It would lead on with the chosen one, not with what is being looked for.
          onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
        />
      )}
      <div className="github-repos" role="radiogroup" aria-labelledby={titleId}>
        {repos
          .filter(({ fullName }) => fullName.toLowerCase().includes(wanted))
          .map((repo) => (
            <label key={repo.url}>
              <input
                type="radio"
                name={titleId}
                checked={repo.url === selected}
                onChange={() => onPick(repo)}
              />
              <span className="cut">{repo.fullName}</span>
              <small>
                {repo.private && <Icon name="lock" size={12} />}
                {t(repo.private ? 'pubw.visPrivate' : 'gh.public')}
              </small>
            </label>
          ))}
      </div>
      <GithubMissingRepos />
    </>
  );
}
