import { useRef, useState } from 'react';
import type { DocFormat } from '../../../shared/records/project-files.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button } from '../../ui/controls/button.tsx';
import { friendlyError } from '../../ui/errors/friendly-error.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';
import { Caret } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { MenuItem, Popover } from '../../ui/menus/menu.tsx';

const docFormatLabels = {
  md: 'file.fmt.md',
  pdf: 'file.fmt.pdf',
  docx: 'file.fmt.docx',
  html: 'file.fmt.html',
  original: 'file.fmt.original',
} as const;

interface DocExportMenuProps {
  projectId: string;
  path: string;
  /** Gets an empty text when a new try begins. */
  onError(text: string): void;
}

export function DocExportMenu({ projectId, path, onError }: DocExportMenuProps) {
  const t = useT(workspaceMessages);
  const button = useRef<HTMLButtonElement>(null);
  const [state, setState] = useState<'idle' | 'exporting' | 'done'>('idle');
  const [open, setOpen] = useState(false);
  const { value: formats = [] } = useLoaded(`${projectId}/${path}`, () =>
    velmora.docFormats(projectId, path),
  );
  const [first] = formats;
  if (!first) return null;

  const save = async (format: DocFormat) => {
    setState('exporting');
    onError('');
    const saved = await velmora
      .docExport(projectId, path, format)
      .catch((failure) => onError(friendlyError(failure)));
    setState(saved ? 'done' : 'idle');
  };
  const several = formats.length > 1;
  return (
    <>
      <Button
        ref={button}
        size="small"
        icon={state === 'done' ? 'tick' : 'download'}
        busy={state === 'exporting'}
        aria-haspopup={several && 'menu'}
        aria-expanded={several ? open : undefined}
        onClick={() => (several ? setOpen(!open) : save(first))}
      >
        {t(state === 'done' ? 'file.downloaded' : 'file.download')}
        {several && <Caret open />}
      </Button>
      <Popover
        anchor={button}
        open={open}
        onClose={() => setOpen(false)}
        role="menu"
        label={t('file.download')}
        width={180}
      >
        {formats.map((format) => (
          <MenuItem key={format} onSelect={() => save(format)}>
            {t(docFormatLabels[format])}
          </MenuItem>
        ))}
      </Popover>
    </>
  );
}
