import './repo-access-fields.css';
import type { Ref } from 'react';
import { TokenHint } from '../account/token-hint.tsx';
import { TextField } from '../ui/controls/field.tsx';
import { OutsideLink } from '../ui/links/outside-links.tsx';
import { type RepoAccess, withRepoUrl } from './repo-access.ts';
import { repoHostLinks } from './repo-host-links.ts';
import { githubHost } from './repo-url.ts';

export interface RepoAccessFieldsProps {
  access: RepoAccess;
  onChange: (access: RepoAccess) => void;
  words: Record<'url' | 'branch' | 'token' | 'tokenHint' | 'tokenNeeds' | 'tokenLink', string>;
  /** For the field of the address. */
  ref?: Ref<HTMLInputElement>;
}

export function RepoAccessFields({ access, onChange, words, ref }: RepoAccessFieldsProps) {
  return (
    <div className="repo-access">
      <TextField
        ref={ref}
        label={words.url}
        placeholder={`https://${githubHost}/you/my-shop`}
        spellCheck={false}
        value={access.url}
        onChange={({ target }) => onChange(withRepoUrl(access, target.value))}
      />
      <TextField
        label={words.branch}
        placeholder="main"
        spellCheck={false}
        value={access.branch}
        onChange={({ target }) => onChange({ ...access, branch: target.value })}
      />
      <TextField
        type="password"
        autoComplete="off"
        label={words.token}
        placeholder="github_pat_…"
        value={access.token}
        onChange={({ target }) => onChange({ ...access, token: target.value })}
      />
      <small>
        <TokenHint hint={words.tokenHint} needs={words.tokenNeeds} />{' '}
        <OutsideLink href={repoHostLinks().token}>{words.tokenLink}</OutsideLink>
      </small>
    </div>
  );
}
