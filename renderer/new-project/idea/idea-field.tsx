import type { KeyboardEvent } from 'react';
import { focusUnlessChoosing } from '../../ui/controls/input/focus-unless-choosing.ts';
import { isComposing } from '../../ui/controls/input/is-composing.ts';

interface IdeaFieldProps {
  placeholder: string;
  text: string;
  onText: (text: string) => void;
  onEnter: () => void;
}

export function IdeaField({ placeholder, text, onText, onEnter }: IdeaFieldProps) {
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || isComposing(event.nativeEvent)) return;
    event.preventDefault();
    onEnter();
  };
  return (
    <textarea
      ref={focusUnlessChoosing}
      rows={3}
      placeholder={placeholder}
      aria-label={placeholder}
      value={text}
      onChange={({ target }) => onText(target.value)}
      onKeyDown={onKeyDown}
    />
  );
}
