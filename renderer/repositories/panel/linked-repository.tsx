/*
 * Shows a project that is linked to a repository: where it stands, pull and push, the automatic
 * modes, and the way to unlink. `Standing` starts the pull or push. When that leaves
 * `repo.conflictFiles` behind, `Conflict` takes the place of the usual note until one side is
 * chosen. The actions go through `repo.run`, and their names tie together the busy marks and the
 * notes, so a new action also has to be listed in the `of` of some `GitNote`.
 */
import type { MergeSide } from '../../../shared/bridge/areas/git.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button, LinkButton } from '../../ui/controls/button.tsx';
import { Working } from '../../ui/controls/tide.tsx';
import { useT } from '../../ui/language/locale.ts';
import { OutsideLink } from '../../ui/links/outside-links.tsx';
import { confirm } from '../../ui/modal/confirm.tsx';
import { Card, ErrorNotice } from '../../ui/notices/notice.tsx';
import { withoutGit } from '../repo-url.ts';
import { AutoSync, GitBranchMode, type LinkedProps, PublishOnPush } from './git-automation.tsx';
import { GitNote } from './git-note.tsx';
import { nextStep, statusText } from './git-status.ts';
import { ManagedRepository } from './managed-repository.tsx';
import type { Repository } from './use-repository.ts';

/** `imported`: made elsewhere, and brought in only to be released. */
export function LinkedRepository({
  isApp,
  imported,
  ...linked
}: LinkedProps & { isApp: boolean; imported: boolean }) {
  const t = useT(releaseMessages);
  const { repo, state } = linked;
  // Nothing runs unless the person agrees. The `GitNote` for `unlink` sits just above the button;
  // once the state is no longer linked, `UnlinkedRepository` is rendered instead and has its own
  // place for that note.
  const unlink = async () => {
    const box = { title: t('git.unlinkTitle'), body: t('git.unlinkBody'), ok: t('git.unlink'), danger: true };
    if (await confirm(box)) repo.run('unlink', () => velmora.gitUnlink(repo.projectId));
  };
  return (
    <>
      <Standing {...linked} />
      <ErrorNotice error={state.error ?? ''} />
      {repo.conflictFiles ? (
        <Conflict repo={repo} files={repo.conflictFiles} />
      ) : (
        <GitNote repo={repo} of={['create', 'link', 'pull', 'push', 'resolve', 'transfer']} />
      )}
      <small>
        {t('git.howto')} {!imported && t('git.otherTools', { branch: state.branch })}
      </small>
      <section>
        <AutoSync {...linked} />
        <GitBranchMode {...linked} />
      </section>
      {state.managed && <ManagedRepository repo={repo} url={state.url} />}
      <PublishOnPush {...linked} isApp={isApp} />
      <GitNote repo={repo} of={['unlink']} />
      <LinkButton look="danger" onClick={unlink}>
        {t('git.unlink')}
      </LinkButton>
    </>
  );
}

/** Where the repository is, how it differs from the project, and the two ways to even that out. */
function Standing({ repo, state }: LinkedProps) {
  const t = useT(releaseMessages);
  const { projectId, run, runs } = repo;
  const { status, hasToken } = state;
  // Parts that do not apply are `false` and are filtered out before joining, so no separator is
  // left over. A repository with a token that is not managed shows the branch alone.
  const facts = [
    state.managed && t('git.managedBadge'),
    t('git.branchIs', { branch: state.branch }),
    !hasToken && t('git.noToken'),
  ];
  const next = nextStep(status);
  // At most one button stands out. With `behind` 2 and `ahead` 1 it is the pull, though the push
  // can still be clicked. During a conflict neither does, because the answer is then expected in
  // the `Conflict` card; without a status there is no next step either.
  const lookOf = (step: 'pull' | 'push') => (step === next && !repo.conflictFiles ? 'primary' : 'plain');
  // Undefined while no status is known; the paragraph stays in place but empty, and as a `status`
  // region it can announce the text when it comes.
  const words = status && statusText(status, t);
  return (
    <>
      <div className="line">
        <p>
          <OutsideLink href={withoutGit(state.url)}>{withoutGit(state.url)}</OutsideLink>
          <small>{facts.filter(Boolean).join(' · ')}</small>
        </p>
        <LinkButton look="quiet" onClick={repo.link.reload}>
          {repo.refreshing && <Working />} {t('git.refresh')}
        </LinkButton>
      </div>
      <div className="line">
        <p role="status" className={next === 'pull' ? 'behind' : undefined}>
          {words}
        </p>
        <Button
          look={lookOf('pull')}
          icon="download"
          busy={runs('pull')}
          onClick={() => run('pull', () => velmora.gitPull(projectId))}
        >
          {t('git.pull')}
        </Button>
        <Button
          look={lookOf('push')}
          icon="upload"
          busy={runs('push')}
          disabled={!hasToken}
          title={hasToken ? undefined : t('git.noTokenPush')}
          onClick={() => run('push', (withKeys) => velmora.gitPush(projectId, withKeys))}
        >
          {t('git.push')}
        </Button>
      </div>
    </>
  );
}

/**
 * Asks which side wins for the conflict as a whole, not file by file. The list is only there to
 * inform: of nine files it shows eight and an ellipsis.
 */
function Conflict({ repo, files }: { repo: Repository; files: string[] }) {
  const t = useT(releaseMessages);
  // `side` completes the message keys, for example `git.theirs`, `git.theirsTitle` and
  // `git.theirsBody`, so the button that confirms repeats the label of the one clicked. Both sides
  // have to be confirmed, but only `theirs` is marked as dangerous.
  const resolve = async (side: MergeSide) => {
    const ok = t(`git.${side}`);
    const box = { title: t(`git.${side}Title`), body: t(`git.${side}Body`), ok, danger: side === 'theirs' };
    if (await confirm(box)) repo.run('resolve', () => velmora.gitResolve(repo.projectId, side));
  };
  const title = (
    <span role="alert">
      {t('git.conflictTitle')} {repo.runs('resolve') && <Working />}
    </span>
  );
  const answers = (
    <>
      <Button onClick={() => resolve('ours')}>{t('git.ours')}</Button>
      <Button look="primary" onClick={() => resolve('theirs')}>
        {t('git.theirs')}
      </Button>
    </>
  );
  // The note for `resolve` has to be inside the card, since the general `GitNote` of
  // `LinkedRepository` is not rendered while there are conflict files.
  return (
    <Card title={title} actions={answers}>
      <p className="muted">{t('git.conflictBody')}</p>
      <ul>
        {files.slice(0, 8).map((file) => (
          <li key={file}>
            <code>{file}</code>
          </li>
        ))}
        {files.length > 8 && <li>…</li>}
      </ul>
      <GitNote repo={repo} of={['resolve']} />
    </Card>
  );
}
