import type { RestorableEntry } from '../../../../shared/bridge/areas/cloud.ts';
import { TokenHint } from '../../../account/token-hint.tsx';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { repoHostLinks } from '../../../repositories/repo-host-links.ts';
import { repoHostOf } from '../../../repositories/repo-url.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { TextField } from '../../../ui/controls/field.tsx';
import { currentT, useT } from '../../../ui/language/locale.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { Avatar } from '../../../ui/lists/marks.tsx';
import type { ConfirmBox } from '../../../ui/modal/confirm.tsx';
import { relativeTime } from '../../products/relative-time.ts';
import { megabytes } from './restore-steps.ts';

const kindKeys = {
  web: 'newProject.restoreKindWeb',
  app: 'newProject.restoreKindApp',
  game: 'workspace.game',
} as const;

const isShared = (entry: RestorableEntry) => entry.kind === 'sync' && Boolean(entry.ownerName);

/** What it is, and why it is in the cloud and not here. */
function describe(entry: RestorableEntry): [meta: string, why: string] {
  const t = currentT(workspaceMessages);
  const kind = t(kindKeys[entry.mode] ?? kindKeys.web);
  if (entry.kind === 'repo') {
    const repo = entry.repoUrl.replace(/^https:\/\/|\.git$/g, '');
    return [t('newProject.restoreMetaRepo', { kind, repo }), t('newProject.restoreWhyRepo')];
  }
  const { seq, bytes, created_at } = entry.source;
  const facts = { kind, seq, size: megabytes(bytes), time: relativeTime(created_at, t) };
  if (entry.kind === 'published') {
    const why =
      entry.status === 'published' ? 'newProject.restoreWhyPublished' : 'newProject.restoreWhyDraft';
    return [t('newProject.restoreMeta', facts), t(why)];
  }
  return entry.ownerName
    ? [
        t('newProject.restoreMetaShared', { ...facts, owner: entry.ownerName }),
        t('newProject.restoreWhyShared'),
      ]
    : [
        t('newProject.restoreMetaSync', { ...facts, device: entry.deviceName }),
        t('newProject.restoreWhySync'),
      ];
}

export function removeQuestion(entry: RestorableEntry): ConfirmBox {
  const t = currentT(workspaceMessages);
  const { name } = entry;
  if (isShared(entry)) {
    const [title, body] = [t('newProject.leaveTitle', { name }), t('newProject.deleteBodyShared')];
    return { title, body, ok: t('newProject.leaveBtn'), danger: true };
  }
  const body = t(entry.kind === 'sync' ? 'newProject.deleteBodySync' : 'newProject.deleteBodyPublished');
  return { title: t('newProject.deleteTitle', { name }), body, ok: t('newProject.deleteBtn'), danger: true };
}

interface RestorableRowProps {
  entry: RestorableEntry;
  disabled: boolean;
  /** What was typed to open its repository. */
  token: string;
  onToken: (token: string) => void;
  onRestore: () => void;
  onRemove: () => void;
}

export function RestorableRow({ entry, disabled, token, onToken, onRestore, onRemove }: RestorableRowProps) {
  const t = useT(workspaceMessages);
  const [meta, why] = describe(entry);
  const { name, mode, publishedUrl } = entry;
  return (
    <li>
      <Avatar name={name} kind={mode} />
      <div className="says">
        <b>{name}</b>
        <small>{meta}</small>
        <small>{why}</small>
        {publishedUrl && (
          <small>
            {t('newProject.restoreLive')}{' '}
            <a className="link" href={publishedUrl} target="_blank" rel="noreferrer">
              {publishedUrl.replace(/^https?:\/\//, '')}
            </a>
          </small>
        )}
        {entry.kind === 'repo' && entry.needsToken && (
          <form
            onSubmit={(event) => {
              event.preventDefault();
              onRestore();
            }}
          >
            <TextField
              type="password"
              autoComplete="off"
              label={t('newProject.restoreToken')}
              help={
                <>
                  <TokenHint
                    hint={t('newProject.restoreTokenHint')}
                    needs={t('newProject.restoreTokenNeeds')}
                  />{' '}
                  <OutsideLink href={repoHostLinks(repoHostOf(entry.repoUrl)).token}>
                    {t('newProject.restoreTokenOpen')}
                  </OutsideLink>
                </>
              }
              disabled={disabled}
              value={token}
              onChange={({ target }) => onToken(target.value)}
            />
          </form>
        )}
      </div>
      <div className="ways">
        <Button look="soft" size="small" disabled={disabled} onClick={onRestore}>
          {t('newProject.restoreBtn')}
        </Button>
        <LinkButton look="danger" disabled={disabled} onClick={onRemove}>
          {t(isShared(entry) ? 'newProject.leaveBtn' : 'newProject.deleteBtn')}
        </LinkButton>
      </div>
    </li>
  );
}
