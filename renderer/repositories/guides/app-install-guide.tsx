/*
 * Explains in three drawn pages how repositories are granted: choose the owner, choose the
 * repositories, install. Each drawing is built here from the pieces in `drawn-pages.tsx` and
 * paired with its text in `GuideModal`. The button of the guide opens the real page through
 * `openGithubInstall`.
 */
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { Icon } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { openGithubInstall } from '../github/use-github.ts';
import { GuideWindow, RepositoryAccess, Spot } from './drawn-pages.tsx';
import { GuideModal } from './guide-modal.tsx';

/**
 * Only ever drawn, never opened, so the ellipsis can stand in the middle of it.
 */
const path = '/apps/…/installations/new';

/** How repositories are granted to Tova on GitHub. */
export function AppInstallGuide({ onClose }: { onClose: () => void }) {
  const t = useT(publishMessages);
  const owner = (
    <GuideWindow path={path}>
      <b>Install 澄舟 Tova Desktop</b>
      <Spot>
        <Icon name="user" />
        you <span className="boxed">Personal</span>
      </Spot>
      <Spot tip={t('gh.mock.pickOwner')}>
        <Icon name="building" />
        your-company
      </Spot>
    </GuideWindow>
  );
  const access = (
    <GuideWindow path={path}>
      <RepositoryAccess others={['All repositories']} repo="your-company/my-shop" />
    </GuideWindow>
  );
  const install = (
    <GuideWindow path={path}>
      <Spot>Read and write access to code</Spot>
      <Spot tip={t('pubw.mock.clickHere')}>Install</Spot>
      <Spot>{t('gh.mock.request')}</Spot>
    </GuideWindow>
  );
  // The texts are the same `gh.how1` to `gh.how3` that `GithubInstallSteps` lists, so a change of
  // wording must fit both places.
  return (
    <GuideModal
      title={t('gh.howTitle')}
      steps={[
        { text: t('gh.how1'), mock: owner },
        { text: t('gh.how2'), mock: access },
        { text: t('gh.how3'), mock: install },
      ]}
      go={{ label: t('gh.pickRepos'), run: openGithubInstall }}
      onClose={onClose}
    />
  );
}
