/*
 * Offers the ways to link a project that has no repository yet. Which ones appear depends on
 * `known` and `shared` in the state: a known repository that is not managed gets a form of its
 * own, otherwise there is the hosted offer and a folded form for any other address.
 * `HostedRepository` needs one click, `OwnRepository` collects an address, a branch and a token.
 * Both end in `repo.run`, and the notes are placed so that each outcome shows beside the control
 * it belongs to.
 */
import { type SyntheticEvent, useState } from 'react';
import type { UnlinkedState } from '../../../shared/bridge/areas/git.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button } from '../../ui/controls/button.tsx';
import { Fold } from '../../ui/controls/fold.tsx';
import { useT } from '../../ui/language/locale.ts';
import { noRepoAccess, withRepoUrl } from '../repo-access.ts';
import { RepoAccessFields } from '../repo-access-fields.tsx';
import { canonicalRepoUrl } from '../repo-url.ts';
import { GitNote } from './git-note.tsx';
import type { Repository } from './use-repository.ts';

/** The ways to a repository: the one that the product has elsewhere, one that Tova keeps, or the person's own. */
export function UnlinkedRepository({ repo, state }: { repo: Repository; state: UnlinkedState }) {
  const t = useT(releaseMessages);
  // Three cases. Known but not managed: only the form, filled with that address. Known and
  // managed, or nothing known: the hosted offer first, then the folded form. With `shared` the
  // hosted offer is left out of the second and third.
  const { known, shared } = state;
  return (
    <>
      <p className="muted">{t('git.intro')}</p>
      {known && !known.managed ? (
        <section>
          <p>
            <b>{t('git.knownTitle', { repo: known.repo })}</b>
            <small>{t(shared ? 'git.knownShared' : 'git.knownIntro')}</small>
          </p>
          <OwnRepository key={known.repo} repo={repo} address={known.repo} />
        </section>
      ) : (
        <>
          {!shared && <HostedRepository repo={repo} known={known?.repo} />}
          <section>
            <Fold summary={t('git.ownRepo')}>
              <OwnRepository repo={repo} />
            </Fold>
            <GitNote repo={repo} of={['link']} />
          </section>
        </>
      )}
      <small>{t('git.localHint')}</small>
    </>
  );
}

/** `known`: its name, when it is there already. */
function HostedRepository({ repo, known }: { repo: Repository; known?: string }) {
  // One button for both situations: `known` changes the texts from creating to linking, while the
  // call and the action name stay `create`. The note for `unlink` is shown here too, as this view
  // follows when a link has been removed.
  const t = useT(releaseMessages);
  const { projectId, run, runs } = repo;
  return (
    <section>
      <div className="line">
        <p>
          <b>{known ? t('git.knownTitle', { repo: known }) : t('git.createTitle')}</b>
          <small>{t(known ? 'git.knownIntro' : 'git.createIntro')}</small>
        </p>
        <Button
          look="primary"
          busy={runs('create')}
          onClick={() => run('create', (withKeys) => velmora.gitCreate(projectId, withKeys))}
        >
          {t(known ? 'git.link' : 'git.create')}
        </Button>
      </div>
      <GitNote repo={repo} of={['create', 'unlink']} />
    </section>
  );
}

/** `address`: of the one that the product has elsewhere. */
function OwnRepository({ repo, address }: { repo: Repository; address?: string }) {
  const t = useT(releaseMessages);
  const { projectId, run, runs } = repo;
  // The address is read only when the form is first mounted. That is why the caller sets
  // `key={known.repo}`: another known repository gets a fresh form instead of keeping the old
  // address, branch and token.
  const [access, setAccess] = useState(() => (address ? withRepoUrl(noRepoAccess, address) : noRepoAccess));
  const link = (event: SyntheticEvent) => {
    event.preventDefault();
    const { branch, token } = access;
    // The address is brought into its canonical form only on the way out, so the field keeps what
    // the person typed.
    run('link', (withKeys) =>
      velmora.gitLink(projectId, canonicalRepoUrl(access.url), branch, token, withKeys),
    );
  };
  // The fields take their texts from outside; here they are the ones from `releaseMessages`.
  const words = {
    url: t('git.url'),
    branch: t('git.branch'),
    token: t('git.token'),
    tokenHint: t('git.tokenHint'),
    tokenNeeds: t('git.tokenNeeds'),
    tokenLink: t('git.tokenCreate'),
  };
  // With an `address` the form stands open and shows its own notes. Without one it lies in a fold,
  // and the caller puts the note for `link` outside it, where it stays visible when the fold is
  // closed.
  return (
    <form onSubmit={link}>
      <RepoAccessFields access={access} onChange={setAccess} words={words} />
      <div className="line">
        <small>{!address && t('git.emptyRepoHint')}</small>
        <Button
          type="submit"
          look={address ? 'primary' : undefined}
          busy={runs('link')}
          disabled={!access.url.trim()}
        >
          {t('git.link')}
        </Button>
      </div>
      {address && <GitNote repo={repo} of={['create', 'link', 'unlink']} />}
    </form>
  );
}
