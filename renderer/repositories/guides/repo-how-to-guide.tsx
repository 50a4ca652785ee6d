/*
 * Shows in three drawings where the address of a repository is found: pick it in the list, copy
 * the address, paste it into the form. The first two are pages in a drawn browser, the third is
 * the app's own form. All three follow one sample repository, and `GuideModal` puts them beside
 * their texts. The links that come in decide where the buttons lead, not what is drawn.
 */
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { Icon } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { OutsideLink } from '../../ui/links/outside-links.tsx';
import type { RepoHostLinks } from '../repo-host-links.ts';
import { githubHost } from '../repo-url.ts';
import { GuideWindow, Spot } from './drawn-pages.tsx';
import { GuideModal } from './guide-modal.tsx';

/**
 * Used by all three drawings, so that the row to click, the address to copy and the pasted text
 * agree.
 */
const sample = 'you/my-shop';

/** Where the address of a repository is found. */
export function RepoHowToGuide({ links, onClose }: { links: RepoHostLinks; onClose: () => void }) {
  const t = useT(publishMessages);
  const list = (
    <GuideWindow>
      <p className="drawn-row">
        <b>Top repositories</b>
        <span className="boxed">New</span>
      </p>
      <span className="boxed">Find a repository…</span>
      <GuideRepoRow name={sample} tip={t('pubw.mock.clickRepo')} />
      <GuideRepoRow name="your-company/website" />
      <GuideRepoRow name="you/notes" />
    </GuideWindow>
  );
  // Here the tip goes to the window and not to a `Spot` inside it, which marks the address line as
  // the thing to act on.
  const repository = (
    <GuideWindow path={`/${sample}`} tip={t('pubw.mock.copyUrl')}>
      <p>
        you / <b>my-shop</b>
      </p>
      <p className="drawn-row">
        <b>Code</b>
        <span>Issues</span>
        <span>Pull requests</span>
      </p>
      <Spot>
        <Icon name="folder" />
        src
      </Spot>
      <Spot>
        <Icon name="file" />
        package.json
      </Spot>
    </GuideWindow>
  );
  // A bare `drawn` box instead of a `GuideWindow`, because this step happens in the app and has no
  // browser address.
  const pasted = (
    <div className="drawn">
      <b>{t('pubw.title')}</b>
      <Spot tip={t('pubw.mock.paste')}>{`https://${githubHost}/${sample}`}</Spot>
      <Spot>
        <Icon name="tick" />
        {t('pubw.repoOk', { repo: `${githubHost}/${sample}` })}
      </Spot>
    </div>
  );
  return (
    <GuideModal
      title={t('pubw.repoHelpTitle')}
      steps={[
        { text: t('pubw.repoG1'), mock: list },
        { text: t('pubw.repoG2'), mock: repository },
        { text: t('pubw.repoG3'), mock: pasted },
      ]}
      go={{ label: t(links.gitlab ? 'pubw.repoOpenGitlab' : 'pubw.repoOpenGithub'), url: links.list }}
      note={
        <>
          {t('pubw.repoNone')} <OutsideLink href={links.create}>{t('pubw.repoCreate')} ↗</OutsideLink>
        </>
      }
      onClose={onClose}
    />
  );
}

/**
 * Without a `tip` the row is mere surroundings; only the sample row is given one.
 */
const GuideRepoRow = ({ name, tip }: { name: string; tip?: string }) => (
  <Spot tip={tip}>
    <Icon name="book" />
    <span className="link">{name}</span>
    <span className="boxed">Private</span>
  </Spot>
);
