import { type SyntheticEvent, useState } from 'react';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button } from '../../ui/controls/button.tsx';
import { Fold } from '../../ui/controls/fold.tsx';
import { useT } from '../../ui/language/locale.ts';
import { noRepoAccess } from '../repo-access.ts';
import { RepoAccessFields } from '../repo-access-fields.tsx';
import { canonicalRepoUrl } from '../repo-url.ts';
import { GitNote } from './git-note.tsx';
import type { Repository } from './use-repository.ts';

/** The two ways to a repository: one that Tova keeps, or the person's own. */
export function UnlinkedRepository({ repo }: { repo: Repository }) {
  const t = useT(releaseMessages);
  const { projectId, run, runs } = repo;
  const [access, setAccess] = useState(noRepoAccess);
  const link = (event: SyntheticEvent) => {
    event.preventDefault();
    run('link', () => velmora.gitLink(projectId, canonicalRepoUrl(access.url), access.branch, access.token));
  };
  const words = {
    url: t('git.url'),
    branch: t('git.branch'),
    token: t('git.token'),
    tokenHint: t('git.tokenHint'),
    tokenLink: t('git.tokenCreate'),
  };
  return (
    <>
      <p className="muted">{t('git.intro')}</p>
      <section>
        <div className="line">
          <p>
            <b>{t('git.createTitle')}</b>
            <small>{t('git.createIntro')}</small>
          </p>
          <Button
            look="primary"
            busy={runs('create')}
            onClick={() => run('create', () => velmora.gitCreate(projectId))}
          >
            {t('git.create')}
          </Button>
        </div>
        <GitNote repo={repo} of={['create', 'unlink']} />
      </section>
      <section>
        <Fold summary={t('git.ownRepo')}>
          <form onSubmit={link}>
            <RepoAccessFields access={access} onChange={setAccess} words={words} />
            <div className="line">
              <small>{t('git.emptyRepoHint')}</small>
              <Button type="submit" busy={runs('link')} disabled={!access.url.trim()}>
                {t('git.link')}
              </Button>
            </div>
          </form>
        </Fold>
        <GitNote repo={repo} of={['link']} />
      </section>
      <small>{t('git.localHint')}</small>
    </>
  );
}
