/*
 * Shows in three drawings how an access token for one repository is made: limit it to that
 * repository, give it its permissions, generate and copy it. `repo` appears in the first drawing,
 * so the person sees the name to look for. `url` is used only by the button that opens the real
 * page.
 */
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { Icon } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { GuideWindow, RepositoryAccess, Spot } from './drawn-pages.tsx';
import { GuideModal } from './guide-modal.tsx';

/**
 * The first two drawings add `/new` to it for the form; the last one shows the bare path, where
 * the finished token appears.
 */
const tokens = '/settings/personal-access-tokens';

/** How a token for one repository is made on the page `url`. */
export function TokenGuide({ repo, url, onClose }: { repo: string; url: string; onClose: () => void }) {
  const t = useT(publishMessages);
  const access = (
    <GuideWindow path={`${tokens}/new`}>
      <RepositoryAccess others={['Public repositories', 'All repositories']} repo={repo} />
    </GuideWindow>
  );
  const permissions = (
    <GuideWindow path={`${tokens}/new`}>
      <b>Permissions · Repository permissions</b>
      <Spot tip={t('pubw.mock.change')}>
        Contents <span className="boxed">Access: Read and write</span>
      </Spot>
      <Spot>
        Metadata <span className="boxed">Access: Read-only</span>
      </Spot>
    </GuideWindow>
  );
  const made = (
    <GuideWindow path={tokens}>
      <Spot tip={t('pubw.mock.clickHere')}>Generate token</Spot>
      <Spot tip={t('pubw.mock.copyToken')}>
        <code>github_pat_11AB…9xYz</code>
        <Icon name="copy" />
      </Spot>
    </GuideWindow>
  );
  return (
    <GuideModal
      title={t('pubw.tokenHelpTitle')}
      steps={[
        { text: t('pubw.tokenG1'), mock: access },
        { text: t('pubw.tokenG2'), mock: permissions },
        { text: t('pubw.tokenG3'), mock: made },
      ]}
      go={{ label: t('pubw.tokenOpen'), url }}
      onClose={onClose}
    />
  );
}
