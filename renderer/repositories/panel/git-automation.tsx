/*
 * Holds the switches for what happens without a click on pull or push: syncing, working on a
 * branch of its own, and publishing on a push. Each control shows the value from `state` and keeps
 * no copy, so a change becomes visible only with a new state. Changes go through `repo.run` under
 * an action name, `sync` or `auto`, and a `GitNote` asking for that name shows how it ended. What
 * needs a token is disabled without one, but can in part still be switched off.
 */
import type { LinkedState } from '../../../shared/bridge/areas/git.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Segments } from '../../ui/controls/choices.tsx';
import { Check } from '../../ui/controls/field.tsx';
import { Working } from '../../ui/controls/tide.tsx';
import { dateTimeLabel } from '../../ui/labels/dates.ts';
import { useT } from '../../ui/language/locale.ts';
import { OutsideLink } from '../../ui/links/outside-links.tsx';
import { Table } from '../../ui/lists/ledger.tsx';
import { Pill } from '../../ui/lists/marks.tsx';
import { confirm } from '../../ui/modal/confirm.tsx';
import { GitNote } from './git-note.tsx';
import type { Repository } from './use-repository.ts';

export interface LinkedProps {
  repo: Repository;
  state: LinkedState;
}

/**
 * The order is that of the segments on screen. Each name also completes a message key, such as
 * `git.sync.turn`, so a new mode needs its text too.
 */
const syncModes = ['off', 'publish', 'turn'] as const;

/**
 * Without a token only `off` can be chosen, which leaves a way out of a mode that was set earlier.
 * The outcome is not shown here but by the `GitNote` for `sync` in `GitBranchMode`, so the two
 * belong together on the page.
 */
export function AutoSync({ repo, state }: LinkedProps) {
  const t = useT(releaseMessages);
  return (
    <>
      <div className="line">
        <b>{t('git.sync')}</b>
        <Segments
          label={t('git.sync')}
          value={state.autoSync}
          choices={syncModes.map((value) => ({
            value,
            label: t(`git.sync.${value}`),
            disabled: value !== 'off' && !state.hasToken,
          }))}
          onChange={(mode) => repo.run('sync', () => velmora.gitAutoSync(repo.projectId, mode))}
        />
      </div>
      <small>
        {t('git.syncHint')} {t('git.preTurnPull')}
      </small>
    </>
  );
}

/**
 * The same bridge call sets the sync mode and the branch mode. The current `autoSync` is therefore
 * passed along, so that ticking this box does not change the mode chosen in `AutoSync`.
 */
export function GitBranchMode({ repo, state }: LinkedProps) {
  const t = useT(releaseMessages);
  const { branchMode, workBranch, prUrl, autoSync, status, team } = state;
  return (
    <>
      <Check
        checked={branchMode}
        disabled={!state.hasToken}
        onChange={({ target: { checked } }) =>
          repo.run('sync', () => velmora.gitAutoSync(repo.projectId, autoSync, checked))
        }
      >
        <span>
          <b>{t('git.branchMode')}</b>
          <small>{t('git.branchModeHint')}</small>
        </span>
      </Check>
      {branchMode && workBranch && (
        <p className="tags">
          <span className="muted">{t('git.workBranch')}</span>
          <code>{workBranch}</code>
          {status && status.ahead > 0 && <Pill>{t('git.pendingMerge', { n: status.ahead })}</Pill>}
          {prUrl && <OutsideLink href={prUrl}>{t('git.openPr')} ↗</OutsideLink>}
        </p>
      )}
      <GitNote repo={repo} of={['sync']} />
      {team && <GitTeamActivity {...team} />}
    </>
  );
}

/**
 * Each half is left out when its list is empty, so no heading stands over nothing. The full `sha`
 * is the key of a row; only its first seven characters are shown.
 */
function GitTeamActivity({ branches, recent }: NonNullable<LinkedState['team']>) {
  const t = useT(releaseMessages);
  return (
    <>
      {branches.length > 0 && (
        <p className="tags">
          <b>{t('git.teamBranches')}</b>
          {branches.map(({ name, mine }) => (
            <Pill key={name}>
              <code>{name}</code>
              {mine && ` · ${t('git.teamMine')}`}
            </Pill>
          ))}
        </p>
      )}
      {recent.length > 0 && (
        <Table>
          <caption>{t('git.teamRecent')}</caption>
          <tbody>
            {recent.map(({ sha, message, author, at }) => (
              <tr key={sha}>
                <td className="faint">
                  <code>{sha.slice(0, 7)}</code>
                </td>
                <td className="most" title={message}>
                  {message}
                </td>
                <td className="faint small">
                  {author} · {dateTimeLabel(at)}
                </td>
              </tr>
            ))}
          </tbody>
        </Table>
      )}
    </>
  );
}

export function PublishOnPush({ repo, state, isApp }: LinkedProps & { isApp: boolean }) {
  const t = useT(releaseMessages);
  const { github, hasToken, autoPublish, branch } = state;
  // Completes the message keys: for an app `git.auto` becomes `git.autoApp`, and the body and the
  // hint change in the same way.
  const kind = isApp ? 'App' : '';
  // What keeps the box disabled, as the key of the text that says so in place of the hint. On
  // GitHub without a token, the box is locked while publishing is off, but stays usable while it
  // is on, so that it can be switched off.
  const lacks = !github ? 'git.autoGithubOnly' : !hasToken && !autoPublish ? 'git.autoNeedToken' : undefined;
  const change = async (on: boolean) => {
    const box = {
      title: t('git.autoTitle'),
      body: t(`git.autoBody${kind}`, { branch }),
      ok: t('git.autoOk'),
      wide: true,
    };
    // Only switching on asks first; switching off runs at once. After a refusal nothing has run,
    // and the box still shows `autoPublish` from the state.
    if (!on || (await confirm(box)))
      repo.run('auto', (withKeys) => velmora.gitAutoPublish(repo.projectId, on, withKeys));
  };
  return (
    <section>
      <Check
        checked={autoPublish}
        disabled={Boolean(lacks)}
        onChange={({ target }) => change(target.checked)}
      >
        <span>
          <b>{t(`git.auto${kind}`)}</b> {repo.runs('auto') && <Working />}
          <small>{t(lacks ?? `git.autoHint${kind}`)}</small>
        </span>
      </Check>
      <GitNote repo={repo} of={['auto']} />
    </section>
  );
}
