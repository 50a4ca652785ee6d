import '../../preview/toolbar/lan-qr-popup.css';
import './builds.css';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { CloseButton } from '../../../ui/controls/close-button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useCopied } from '../../../ui/hooks/use-copied.ts';
import { QrCode } from '../../../ui/icons/qr-code.tsx';
import { dateTimeLabel } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { EscapeCloser } from '../../../ui/modal/escape-closer.tsx';
import { useStore } from '../../../ui/store.ts';
import { session } from '../../state/session.ts';
import { useBuildInfo } from './test-builds.ts';

/** Brings the test package to an Android phone. */
export function ApkInstallPopup({ project, onClose }: { project: ProjectRecord; onClose(): void }) {
  const t = useT(workspaceMessages);
  const { apk } = useBuildInfo(project.id);
  const cloudUrl = useStore(session, ({ auth }) => auth?.cloudUrl);
  const [copied, copy] = useCopied();
  const copying = useAction(copy);
  const publishText = useT(publishMessages);
  if (!apk?.artifact_url) return null;
  const target = cloudUrl && project.slug ? `${cloudUrl}/i/${project.slug}` : apk.artifact_url;
  return (
    <div className="qr-pop apk-pop" role="dialog" aria-label={t('testBuild.title')}>
      <EscapeCloser onClose={onClose} />
      <figure>
        <QrCode text={target} alt={t('testBuild.title')} />
      </figure>
      <b>{t('testBuild.title')}</b>
      <small>
        {apk.version_name && `v${apk.version_name} · `}
        {dateTimeLabel(apk.created_at)}
      </small>
      <small>{t('testBuild.hint')}</small>
      <footer>
        <a className="link" href={apk.artifact_url} target="_blank" rel="noreferrer">
          {t('testBuild.download')}
        </a>
        <LinkButton onClick={() => copying.run(target)}>
          {t(copied ? 'testBuild.copied' : 'testBuild.copy')}
        </LinkButton>
        {copying.error && (
          <small className="error" role="alert">
            {publishText('pubb.copyTfLinkFail', { url: target })}
          </small>
        )}
      </footer>
      <CloseButton onClick={onClose} />
    </div>
  );
}
