import { useEffect, useState } from 'react';
import type { GithubRepo } from '../../../../shared/bridge/areas/git.ts';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { GithubConnectCard } from '../../../repositories/github/github-connect-card.tsx';
import { useGithubState } from '../../../repositories/github/use-github.ts';
import { isOtherBranch, noRepoAccess, withRepoUrl } from '../../../repositories/repo-access.ts';
import { githubHost, parseRepoUrl } from '../../../repositories/repo-url.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { TextField } from '../../../ui/controls/field.tsx';
import { Caret } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { ManualRepoFields, type RepoFieldsProps } from './manual-repo-fields.tsx';

/** Two ways to the same fields: picking from the GitHub account, or typing the address. */
export function RepoOriginFields(fields: RepoFieldsProps) {
  const { repo, onChange, disabled } = fields;
  const t = useT(publishMessages);
  const [account, setAccount] = useGithubState();
  const [isManual, setManual] = useState(repo.url.trim() !== '');
  const parsed = parseRepoUrl(repo.url);
  const ref = parsed.ok ? parsed.ref : undefined;
  const isConnected = Boolean(account?.connected);
  const isOnlyWay = Boolean(account?.unavailable) && !isConnected;

  function pick({ url, defaultBranch }: GithubRepo): void {
    setManual(false);
    onChange({ ...withRepoUrl(noRepoAccess, url), branch: defaultBranch || 'main' });
  }
  return (
    <fieldset className="stack repo-origin" disabled={disabled}>
      <GithubConnectCard st={account} setSt={setAccount} selected={ref?.url ?? repo.url} onPick={pick} />
      {account && !isOnlyWay && (
        <Opener open={isManual} onOpen={setManual} label={t(isConnected ? 'gh.manual' : 'gh.manualOther')} />
      )}
      {(isManual || isOnlyWay) && (
        <ManualRepoFields {...fields} viaGithub={isConnected && (!ref || ref.host === githubHost)} />
      )}
      {ref && <BranchSettings value={repo.branch} onChange={(branch) => onChange({ ...repo, branch })} />}
    </fieldset>
  );
}

function BranchSettings({ value, onChange }: { value: string; onChange(branch: string): void }) {
  const t = useT(publishMessages);
  const isOther = isOtherBranch(value);
  const [open, setOpen] = useState(isOther);
  useEffect(() => setOpen((now) => now || isOther), [isOther]);
  return (
    <>
      <Opener open={open} onOpen={setOpen} label={t('pubw.moreSettings')} />
      {open && (
        <TextField
          label={t('pubw.branchLabel')}
          help={t('pubw.branchHint')}
          placeholder="main"
          spellCheck={false}
          value={value}
          onChange={({ target }) => onChange(target.value)}
        />
      )}
    </>
  );
}

const Opener = ({ open, onOpen, label }: { open: boolean; onOpen(open: boolean): void; label: string }) => (
  <LinkButton look="quiet" className="opener" aria-expanded={open} onClick={() => onOpen(!open)}>
    <Caret open={open} />
    {label}
  </LinkButton>
);
