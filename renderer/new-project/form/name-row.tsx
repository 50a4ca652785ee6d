import './form.css';
import { Button } from '../../ui/controls/button.tsx';
import { TextField } from '../../ui/controls/field.tsx';
import { isComposing } from '../../ui/controls/input/is-composing.ts';

interface NameRowProps {
  placeholder: string;
  /** Also says it above the field, for one that begins filled. */
  labelled?: boolean;
  name: string;
  onName: (name: string) => void;
  /** The words on the button. */
  action: string;
  /** Off while something else is missing. */
  ready?: boolean;
  onCreate: () => void;
}

export function NameRow(props: NameRowProps) {
  const { placeholder, labelled, name, onName, action, ready = true, onCreate } = props;
  const canCreate = ready && name.trim() !== '';
  return (
    <div className="name-row">
      <TextField
        label={labelled && placeholder}
        placeholder={labelled ? '' : placeholder}
        aria-label={placeholder}
        value={name}
        onChange={({ target }) => onName(target.value)}
        onKeyDown={({ key, nativeEvent }) => {
          if (key === 'Enter' && canCreate && !isComposing(nativeEvent)) onCreate();
        }}
      />
      <Button look="primary" disabled={!canCreate} onClick={onCreate}>
        {action}
      </Button>
    </div>
  );
}
