import './folder-scan-note.css';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { FolderVerdict } from '../../../shared/records/publishing/publishing.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { SpinnerLine } from '../../ui/controls/tide.tsx';
import { useT } from '../../ui/language/locale.ts';
import { Notice } from '../../ui/notices/notice.tsx';
import type { FolderScan } from './use-folder-scan.ts';

/** What the screen can do with a verdict; a missing one has no button. */
export interface ScanActions {
  publish?: (dir: string) => void;
  onlyDir?: (dir: string) => void;
  materials?: () => void;
}

function sentenceKey({ verdict, dir }: FolderVerdict) {
  const isRoot = dir === '.' && (verdict === 'site' || verdict === 'code');
  return isRoot ? (`scan.${verdict}Root` as const) : (`scan.${verdict}` as const);
}

/** What was found in a folder, with the ways on that fit it. */
export function FolderScanNote({ scan, act }: { scan: FolderScan; act: ScanActions }) {
  const t = useT(publishMessages);
  if (!scan) return null;
  if (scan === 'loading') {
    return (
      <div className="folder-scan">
        <SpinnerLine>{t('scan.looking')}</SpinnerLine>
      </div>
    );
  }
  return (
    <div className="folder-scan" role="status">
      <Notice>
        <p>{t(sentenceKey(scan), { dir: scan.dir })}</p>
        {scan.by === 'ai' && scan.summary && <small>{`${scan.summary} · ${t('scan.ai')}`}</small>}
        <WaysOn scan={scan} act={act} />
      </Notice>
    </div>
  );
}

function WaysOn({ scan, act }: { scan: FolderVerdict; act: ScanActions }) {
  const t = useT(publishMessages);
  const { verdict, dir, options = [] } = scan;
  const { publish, onlyDir, materials } = act;
  const isReady = verdict === 'site' || verdict === 'app';
  return (
    <div className="ways">
      {publish && isReady && <LinkButton onClick={() => publish(dir)}>{t('scan.publish')}</LinkButton>}
      {onlyDir && (isReady || verdict === 'code') && dir !== '.' && (
        <LinkButton onClick={() => onlyDir(dir)}>{t('scan.onlyDir', { dir })}</LinkButton>
      )}
      {materials && verdict === 'materials' && (
        <LinkButton onClick={() => materials()}>{t('scan.asMaterials')}</LinkButton>
      )}
      {onlyDir &&
        verdict === 'unsure' &&
        options.map((option) => (
          <LinkButton key={option} onClick={() => onlyDir(option)}>
            {t('scan.useDir', { dir: option })}
          </LinkButton>
        ))}
    </div>
  );
}
