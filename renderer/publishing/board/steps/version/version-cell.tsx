import './version-cell.css';
import { type KeyboardEvent, useState } from 'react';
import { publishMessages } from '../../../../../shared/messages/publish/publish-messages.ts';
import type { StorePlatform } from '../../../../../shared/records/product-code.ts';
import type { BoardReport } from '../../../../../shared/records/publishing/publish-board.ts';
import { storeRowOf } from '../../../../release/progress/store-rows.ts';
import { Button, LinkButton } from '../../../../ui/controls/button.tsx';
import { TextField } from '../../../../ui/controls/field.tsx';
import { useAction } from '../../../../ui/hooks/use-action.ts';
import { Icon } from '../../../../ui/icons/icon.tsx';
import { useT } from '../../../../ui/language/locale.ts';
import { Pill } from '../../../../ui/lists/marks.tsx';

/** An empty version goes back to the one in the code. */
type SaveVersion = (version: string) => Promise<unknown>;

interface VersionCellProps {
  board: BoardReport;
  os: StorePlatform;
  disabled: boolean;
  save: SaveVersion;
}

/** The version of a system's next build, which can be set by hand. */
export function VersionCell({ board, os, disabled, save }: VersionCellProps) {
  const t = useT(publishMessages);
  const [editing, setEditing] = useState(false);
  const row = storeRowOf(board, os);
  if (!row) return null;
  const { version: next, buildNumber, live } = row;
  const { identifiers, versionOverride } = board.source;
  return (
    <div className="version-cell">
      <LinkButton
        title={disabled ? undefined : t('pubb.versionEdit')}
        disabled={disabled}
        aria-expanded={editing}
        onClick={() => setEditing(!editing)}
      >
        {next ? `v${next}${buildNumber ? ` (${buildNumber})` : ''}` : '—'}
        <Icon name="pencil" />
      </LinkButton>
      {versionOverride && versionOverride === next && <Pill>{t('pubb.versionCustom')}</Pill>}
      {live && next && live !== next && (
        <small className="muted">{t('pubb.versionLive', { live, next })}</small>
      )}
      {editing && (
        <VersionEditor
          first={next ?? ''}
          codeVersion={identifiers.version}
          custom={Boolean(versionOverride)}
          disabled={disabled}
          onSave={save}
          onClose={() => setEditing(false)}
        />
      )}
    </div>
  );
}

interface VersionEditorProps {
  first: string;
  codeVersion?: string;
  custom: boolean;
  disabled: boolean;
  onSave: SaveVersion;
  onClose(): void;
}

function VersionEditor({ first, codeVersion, custom, disabled, onSave, onClose }: VersionEditorProps) {
  const t = useT(publishMessages);
  const [text, setText] = useState(first);
  const [isBad, setBad] = useState(false);
  const save = useAction(async (version: string) => {
    if (version && !/^\d+(\.\d+){0,3}$/.test(version)) return setBad(true);
    await onSave(version);
    onClose();
  });
  const closeOnEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.stopPropagation();
    onClose();
  };
  const help = (
    <>
      {t('pubb.versionHint', { v: codeVersion || '—' })}
      {custom && ' · '}
      {custom && (
        <LinkButton disabled={disabled} onClick={() => save.run('')}>
          {t('pubb.versionReset')}
        </LinkButton>
      )}
    </>
  );
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        save.run(text.trim());
      }}
    >
      <TextField
        autoFocus
        aria-label={t('pubb.versionEdit')}
        placeholder={codeVersion || '1.0.0'}
        value={text}
        help={help}
        error={isBad ? t('pubb.versionBad') : save.error}
        onKeyDown={closeOnEscape}
        onChange={({ target }) => {
          setText(target.value);
          setBad(false);
          save.clearError();
        }}
      />
      <Button type="submit" look="soft" busy={save.busy} disabled={disabled}>
        {t('pubb.versionSave')}
      </Button>
      <Button look="ghost" onClick={onClose}>
        {t('pubb.versionCancel')}
      </Button>
    </form>
  );
}
