/*
 * Offers two things for a managed repository: inviting somebody, and transferring it to them. Both
 * read the one name field, which stands in the invite form, while the transfer is folded away
 * below and has to be confirmed. Only the note for `invite` is shown here; the one for `transfer`
 * appears further up, in `LinkedRepository`.
 */
import { type SyntheticEvent, useState } from 'react';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button } from '../../ui/controls/button.tsx';
import { TextField } from '../../ui/controls/field.tsx';
import { Fold } from '../../ui/controls/fold.tsx';
import { useT } from '../../ui/language/locale.ts';
import { confirm } from '../../ui/modal/confirm.tsx';
import { withoutGit } from '../repo-url.ts';
import { GitNote } from './git-note.tsx';
import type { Repository } from './use-repository.ts';

/** Lets others into a repository that Tova keeps, or hands it over. */
export function ManagedRepository({ repo, url }: { repo: Repository; url: string }) {
  const t = useT(releaseMessages);
  const { projectId, run, runs } = repo;
  const [name, setName] = useState('');
  // Decides whether the buttons can be used and is the name shown in the confirmation. A name of
  // nothing but spaces becomes empty and disables both.
  const user = name.trim();
  const invite = (event: SyntheticEvent) => {
    // Without this the browser would submit the form itself and load the page anew. Enter in the
    // field comes through here as well as the button.
    event.preventDefault();
    run('invite', () => velmora.gitInvite(projectId, name));
  };
  const transfer = async () => {
    // The confirmation repeats the name, because the field it was typed into is outside the fold.
    const agreed = await confirm({
      title: t('git.transferConfirmTitle', { user }),
      body: t('git.transferConfirmBody', { user }),
      ok: t('git.transfer'),
      danger: true,
    });
    if (agreed) run('transfer', () => velmora.gitTransfer(projectId, name));
  };
  return (
    <section>
      <form className="line invite" onSubmit={invite}>
        <TextField
          label={t('git.inviteLabel')}
          placeholder={t('git.invitePlaceholder')}
          autoComplete="off"
          spellCheck={false}
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
        <Button type="submit" busy={runs('invite')} disabled={!user}>
          {t('git.invite')}
        </Button>
      </form>
      <GitNote repo={repo} of={['invite']} />
      <small>
        {t('git.cloneHint')} <code>git clone {withoutGit(url)}.git</code>
      </small>
      <Fold summary={t('git.transferTitle')}>
        <div className="line">
          <small>{t('git.transferBody')}</small>
          <Button look="danger" busy={runs('transfer')} disabled={!user} onClick={transfer}>
            {t('git.transfer')}
          </Button>
        </div>
      </Fold>
    </section>
  );
}
