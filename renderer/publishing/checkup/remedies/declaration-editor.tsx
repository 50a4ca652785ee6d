import { useRef } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { DeclarationKind } from '../../../../shared/records/publishing/publish-board.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { TextArea } from '../../../ui/controls/field.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useCopied } from '../../../ui/hooks/use-copied.ts';
import { useT } from '../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { confirmMarkers } from '../open-points/confirm-markers.ts';
import { OpenPointList } from '../open-points/open-point-list.tsx';
import { textFamilyOf } from './declarations.ts';

const longest = 2000;

interface DeclarationEditorProps {
  kind: DeclarationKind;
  text: string;
  saved: boolean;
  saving: boolean;
  disabled: boolean;
  onEdit: (text: string) => void;
  onSave: (text: string) => void;
}

/** A text with open points can neither be saved nor copied: both lead to Google's reviewers. */
export function DeclarationEditor({
  kind,
  text,
  saved,
  saving,
  disabled,
  onEdit,
  onSave,
}: DeclarationEditorProps) {
  const t = useT(publishMessages);
  const area = useRef<HTMLTextAreaElement>(null);
  const [copied, copy] = useCopied();
  const copying = useAction(copy);
  const trimmed = text.trim();
  const open = confirmMarkers(text).length;
  const unfit =
    (open > 0 && t('pubb.privacy.todoLeft', { n: open })) ||
    ((!trimmed || trimmed.length > longest) && t('pubb.media.length', { max: longest })) ||
    undefined;
  return (
    <>
      <TextArea
        ref={area}
        label={t(`${textFamilyOf(kind)}.title`)}
        help={t(`${textFamilyOf(kind)}.where`)}
        rows={5}
        maxLength={longest}
        value={text}
        disabled={disabled}
        onChange={(event) => onEdit(event.target.value)}
      />
      <OpenPointList text={text} area={area} disabled={disabled} onChange={onEdit} />
      <div className="check-form">
        <OutsideLink href={outsideAddresses.playConsole}>{t('pubb.media.open')}</OutsideLink>
        <Button size="small" title={unfit} disabled={Boolean(unfit)} onClick={() => copying.run(trimmed)}>
          {t(copying.error ? 'tfi.copyFail' : copied ? 'pubb.media.copied' : 'pubb.media.copy')}
        </Button>
        <Button
          size="small"
          look="soft"
          title={unfit}
          busy={saving}
          disabled={disabled || saved || Boolean(unfit)}
          onClick={() => onSave(trimmed)}
        >
          {t(saved ? 'pubb.media.saved' : 'pubb.media.save')}
        </Button>
      </div>
    </>
  );
}
