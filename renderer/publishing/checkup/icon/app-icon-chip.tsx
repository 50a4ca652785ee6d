import './app-icon-chip.css';
import { useRef, useState } from 'react';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { useFilePicker } from '../../../ui/controls/input/use-file-picker.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Popover } from '../../../ui/menus/menu.tsx';
import { ErrorNotice } from '../../../ui/notices/notice.tsx';
import { replaceIconWith } from './make-icon-images.ts';
import { useAppIconCheck } from './use-app-icon-check.ts';

type AppIconChipProps = {
  projectId: string;
  refreshKey: unknown;
  /** The app's folder, when that is not the project's. */
  root?: string;
} & (
  | { readOnly: true }
  | { readOnly?: false; busy: boolean; onAsk: (prompt: string) => void; onPublish: () => void }
);

const Picture = ({ url }: { url: string | null }) =>
  url ? <img src={url} alt="" /> : <span className="app-icon-none">?</span>;

/** An app's icon, what the stores would hold against it, and the ways to a better one. */
export function AppIconChip(props: AppIconChipProps) {
  const { projectId, refreshKey, root } = props;
  const t = useT(workspaceMessages);
  const button = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const [replaced, setReplaced] = useState(false);
  const { info, reload } = useAppIconCheck(projectId, refreshKey, root);
  const replace = useAction(async (file: File) => {
    await replaceIconWith(projectId, file);
    setReplaced(true);
    reload();
  });
  const picker = useFilePicker((file) => {
    setOpen(true);
    void replace.run(file);
  });
  if (!info || (props.readOnly && !info.url)) return null;
  const leaveFor = (next?: () => void) => () => {
    setOpen(false);
    next?.();
  };
  return (
    <span className="app-icon-chip">
      <Button
        ref={button}
        look="ghost"
        size="small"
        className="app-icon-btn"
        title={t('icon.chipTitle')}
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      >
        <Picture url={info.url} />
        <span className="tb-label">{t('icon.title')}</span>
        {info.issues.length > 0 && <i className="attn-dot" role="img" aria-label={t('icon.hasIssues')} />}
      </Button>
      {!props.readOnly && picker.input}
      <Popover
        anchor={button}
        open={open}
        onClose={leaveFor()}
        label={t('icon.title')}
        width={340}
        className="app-icon-pop"
      >
        <header>
          <Picture url={info.url} />
          <div>
            <b>{t('icon.title')}</b>
            {info.issues.length === 0 && <small>{t('icon.ok')}</small>}
            {info.issues.map((issue) => (
              <small key={issue} className="issue">
                {t(`icon.issue.${issue}`)}
              </small>
            ))}
          </div>
        </header>
        {props.readOnly ? (
          <small>{t('icon.readOnly')}</small>
        ) : (
          <>
            {replaced && (
              <p role="status">
                {t('icon.replaced')}{' '}
                <LinkButton onClick={leaveFor(props.onPublish)}>{t('icon.goPublish')}</LinkButton>
              </p>
            )}
            <ErrorNotice error={replace.error} />
            <footer>
              <Button size="small" look="primary" busy={replace.busy} onClick={picker.open}>
                {t(replace.busy ? 'icon.replacing' : 'icon.upload')}
              </Button>
              <Button
                size="small"
                disabled={props.busy || replace.busy}
                onClick={leaveFor(() => props.onAsk(t('launch.designPrompt')))}
              >
                {t('icon.design')}
              </Button>
            </footer>
            <small>{t('icon.uploadHint')}</small>
          </>
        )}
      </Popover>
    </span>
  );
}
