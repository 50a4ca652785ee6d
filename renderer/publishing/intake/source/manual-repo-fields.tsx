import { useState } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { TokenHint } from '../../../account/token-hint.tsx';
import { RepoHowToGuide } from '../../../repositories/guides/repo-how-to-guide.tsx';
import { TokenGuide } from '../../../repositories/guides/token-guide.tsx';
import { type RepoAccess, withRepoUrl } from '../../../repositories/repo-access.ts';
import { repoHostLinks } from '../../../repositories/repo-host-links.ts';
import { githubHost, parseRepoUrl, type RepoRef } from '../../../repositories/repo-url.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { TextField } from '../../../ui/controls/field.tsx';
import { Working } from '../../../ui/controls/tide.tsx';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { Pill } from '../../../ui/lists/marks.tsx';
import { useClipboardRepo } from './use-clipboard-repo.ts';
import { type RepoVisibility, useRepoVisibility } from './use-repo-visibility.ts';

export interface RepoFieldsProps {
  repo: RepoAccess;
  onChange(repo: RepoAccess): void;
  disabled: boolean;
}

/** `viaGithub`: the signed-in account opens the repository, so no token is asked for. */
export function ManualRepoFields({ viaGithub, ...fields }: RepoFieldsProps & { viaGithub: boolean }) {
  const { repo, onChange, disabled } = fields;
  const t = useT(publishMessages);
  const parsed = parseRepoUrl(repo.url);
  const ref = parsed.ok ? parsed.ref : undefined;
  const visibility = useRepoVisibility(viaGithub ? undefined : ref);
  const copied = useClipboardRepo();
  const apply = (text: string) => onChange(withRepoUrl(repo, text));
  return (
    <>
      <TextField
        label={t('pubw.repoLabel')}
        placeholder={t('pubw.repoPlaceholder')}
        error={!parsed.ok && parsed.reason !== 'empty' && t(`pubw.repoErr.${parsed.reason}`)}
        spellCheck={false}
        value={repo.url}
        onChange={({ target }) => apply(target.value)}
      />
      {ref && <RepoCheckLine found={ref} visibility={visibility} />}
      {copied && copied.url !== ref?.url && !disabled && (
        <p className="among">
          <Icon name="clipboard" />
          {t('pubw.repoClip', { repo: `${copied.host}/${copied.path}` })} ·
          <LinkButton
            onClick={() =>
              apply(
                copied.branch
                  ? `${copied.url}/${copied.host === githubHost ? '' : '-/'}tree/${copied.branch}`
                  : copied.url,
              )
            }
          >
            {t('pubw.repoClipUse')}
          </LinkButton>
        </p>
      )}
      {!ref && <AddressHelp />}
      {ref && visibility && visibility !== 'checking' && (
        <AccessTokenField {...fields} found={ref} visibility={visibility} />
      )}
    </>
  );
}

const visibilityKeys = {
  checking: 'pubw.visChecking',
  public: 'pubw.visPublic',
  private: 'pubw.visPrivate',
  unknown: 'pubw.visUnknown',
} as const;

function RepoCheckLine({
  found: { host, path },
  visibility,
}: {
  found: RepoRef;
  visibility?: RepoVisibility | 'checking';
}) {
  const t = useT(publishMessages);
  return (
    <p className="among all-well" role="status">
      <Icon name="tick" />
      {t('pubw.repoOk', { repo: host === githubHost ? path : `${host}/${path}` })}
      {visibility && (
        <Pill>
          {visibility === 'checking' && <Working />}
          {visibility === 'private' && <Icon name="lock" size={12} />}
          {t(visibilityKeys[visibility])}
        </Pill>
      )}
    </p>
  );
}

function AddressHelp() {
  const t = useT(publishMessages);
  const [isGuided, setGuided] = useState(false);
  const links = repoHostLinks();
  return (
    <p className="among">
      {t('pubw.repoAsk')}
      <OutsideLink href={links.list}>{t('pubw.repoOpenGithub')} ↗</OutsideLink>·
      <LinkButton onClick={() => setGuided(true)}>{t('pubw.repoHelp')}</LinkButton>
      {isGuided && <RepoHowToGuide links={links} onClose={() => setGuided(false)} />}
    </p>
  );
}

const whyKeys = {
  private: { hint: 'pubw.visPrivateWhy', needs: 'pubw.visPrivateNeeds' },
  unknown: { hint: 'pubw.visUnknownWhy', needs: 'pubw.visUnknownNeeds' },
  public: { hint: 'pubw.visTokenOptional', needs: 'pubw.visTokenOptional' },
} as const;

function AccessTokenField({
  repo,
  onChange,
  found,
  visibility,
}: RepoFieldsProps & { found: RepoRef; visibility: RepoVisibility }) {
  const t = useT(publishMessages);
  const [isWanted, setWanted] = useState(repo.token !== '');
  const [isGuided, setGuided] = useState(false);
  const links = repoHostLinks(found.host);
  if (visibility === 'public' && !isWanted) {
    return (
      <p className="among">
        <LinkButton onClick={() => setWanted(true)}>{t('pubw.visHaveToken')}</LinkButton>
      </p>
    );
  }
  return (
    <>
      <TextField
        type="password"
        autoComplete="off"
        label={t('pubw.tokenLabel')}
        placeholder={t('pubw.token')}
        help={<TokenHint hint={t(whyKeys[visibility].hint)} needs={t(whyKeys[visibility].needs)} />}
        value={repo.token}
        onChange={({ target }) => onChange({ ...repo, token: target.value })}
      />
      <p className="among">
        <OutsideLink href={links.token}>{t('pubw.tokenOpen')} ↗</OutsideLink>
        {!links.gitlab && (
          <>
            ·<LinkButton onClick={() => setGuided(true)}>{t('pubw.tokenHelp')}</LinkButton>
          </>
        )}
      </p>
      {isGuided && <TokenGuide repo={found.path} url={links.token} onClose={() => setGuided(false)} />}
    </>
  );
}
