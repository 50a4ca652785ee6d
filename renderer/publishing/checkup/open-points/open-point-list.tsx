import { type FormEvent, type RefObject, useState } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { TextField } from '../../../ui/controls/field.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { confirmMarkers, confirmQuestion, confirmSuggestion, fillMarker } from './confirm-markers.ts';

interface OpenPointListProps {
  text: string;
  /** Where the text is edited. */
  area: RefObject<HTMLTextAreaElement | null>;
  disabled: boolean;
  onChange: (text: string) => void;
}

/** The questions that a drafted text still holds, each with a field for its answer. */
export function OpenPointList({ text, area, disabled, onChange }: OpenPointListProps) {
  const t = useT(publishMessages);
  const markers = confirmMarkers(text);
  if (markers.length === 0) return null;
  return (
    <div className="open-points">
      <small className="awaits">
        {t('pubb.privacy.todoLeft', { n: markers.length })} · {t('pubb.privacy.todoHow')}
      </small>
      <ul>
        {[...new Set(markers)].map((marker) => (
          <OpenPoint
            key={marker}
            marker={marker}
            count={markers.filter((other) => other === marker).length}
            disabled={disabled}
            onJump={() => area.current && showMarker(area.current, marker)}
            onFill={(answer) => onChange(fillMarker(text, marker, answer))}
          />
        ))}
      </ul>
    </div>
  );
}

/** Focusing scrolls to the caret, however the lines wrap, but not to a selection. */
function showMarker(area: HTMLTextAreaElement, marker: string): void {
  const start = area.value.indexOf(marker);
  area.setSelectionRange(start, start);
  area.blur();
  area.focus();
  area.setSelectionRange(start, start + marker.length);
}

interface OpenPointProps {
  marker: string;
  count: number;
  disabled: boolean;
  onJump: () => void;
  onFill: (answer: string) => void;
}

function OpenPoint({ marker, count, disabled, onJump, onFill }: OpenPointProps) {
  const t = useT(publishMessages);
  const [answer, setAnswer] = useState(() => confirmSuggestion(marker));
  const question = confirmQuestion(marker);
  const isBlank = !answer.trim();
  const submit = (event: FormEvent) => {
    event.preventDefault();
    onFill(answer.trim());
  };
  return (
    <li>
      <LinkButton title={t('pubb.privacy.todoJump')} onClick={onJump}>
        {count > 1 ? `${question} ×${count}` : question}
      </LinkButton>
      <form className="check-form" onSubmit={submit}>
        <TextField
          aria-label={question}
          placeholder={t('pubb.privacy.todoFill')}
          value={answer}
          disabled={disabled}
          onChange={(event) => setAnswer(event.target.value)}
        />
        <Button
          type="submit"
          size="small"
          title={isBlank ? t('pubb.privacy.todoFill') : undefined}
          disabled={disabled || isBlank}
        >
          {t('pubb.privacy.todoOk')}
        </Button>
        <Button size="small" look="ghost" disabled={disabled} onClick={() => onFill('')}>
          {t('pubb.privacy.todoDrop')}
        </Button>
      </form>
    </li>
  );
}
