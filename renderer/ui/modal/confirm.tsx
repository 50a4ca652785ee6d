import { type ReactElement, type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { Button } from '../controls/button.tsx';
import { classes } from '../controls/classes.ts';
import { onFirstClick } from '../controls/input/first-click.ts';
import { ModalFrame } from './modal.tsx';

/** A question whose answer is yes or no. The title names what happens. */
export interface ConfirmBox {
  title: string;
  body?: ReactNode;
  /** The label of the button that says yes: a verb. */
  ok: string;
  danger?: boolean;
  wide?: boolean;
  /** It only tells something. */
  okOnly?: boolean;
  /** A third way: answers no, then runs. */
  extra?: { label: string; run: () => void };
  extraPrimary?: boolean;
}

export interface ConfirmDialogProps {
  box: ConfirmBox;
  cancelLabel: string;
  onCancel: () => void;
  onOk: () => void;
}

function ConfirmDialog({ box, cancelLabel, onCancel, onOk }: ConfirmDialogProps) {
  const { title, body, ok, danger, wide, okOnly, extra, extraPrimary } = box;
  const okLook = danger ? 'danger' : extra && extraPrimary ? 'plain' : 'primary';
  return (
    <ModalFrame
      onClose={onCancel}
      className={classes('confirm', wide && 'confirm-wide')}
      role="alertdialog"
      label={title}
    >
      <h3>{title}</h3>
      {typeof body === 'string' ? <p className="muted">{body}</p> : body}
      <div className="confirm-actions">
        {/* a question takes the keyboard, on its harmless answer */}
        {!okOnly && (
          <Button autoFocus onClick={onCancel}>
            {cancelLabel}
          </Button>
        )}
        {extra && (
          <Button
            look={extraPrimary ? 'primary' : 'plain'}
            onClick={() => {
              onCancel();
              extra.run();
            }}
          >
            {extra.label}
          </Button>
        )}
        <Button look={okLook} autoFocus={okOnly} onClick={onFirstClick(onOk)}>
          {ok}
        </Button>
      </div>
    </ModalFrame>
  );
}

export type Ask = (box: ConfirmBox) => Promise<boolean>;

/** A question of one's own: the dialog to place in the screen, and the function that asks. A newer question, or the end of the screen, answers the open one with no. */
export function useConfirm(cancelLabel: string): [dialog: ReactElement | null, ask: Ask] {
  const [box, setBox] = useState<ConfirmBox | null>(null);
  const resolver = useRef<((answer: boolean) => void) | null>(null);
  const answer = useCallback((yes: boolean) => {
    const resolve = resolver.current;
    resolver.current = null;
    setBox(null);
    resolve?.(yes);
  }, []);
  useEffect(() => () => answer(false), [answer]);
  const ask = useCallback<Ask>(
    (next) => {
      answer(false);
      return new Promise((resolve) => {
        resolver.current = resolve;
        setBox(next);
      });
    },
    [answer],
  );
  const dialog = box && (
    <ConfirmDialog
      box={box}
      cancelLabel={cancelLabel}
      onCancel={() => answer(false)}
      onOk={() => answer(true)}
    />
  );
  return [dialog, ask];
}

let hostAsk: Ask | null = null;

/** Mounted once by the workspace; `confirm` asks through it. */
export function ConfirmHost({ cancelLabel }: { cancelLabel: string }) {
  const [dialog, ask] = useConfirm(cancelLabel);
  useEffect(() => {
    hostAsk = ask;
    return () => {
      if (hostAsk === ask) hostAsk = null;
    };
  }, [ask]);
  return dialog;
}

/** Asks anywhere in the window. Without a host the browser's own prompt shows the title. */
export const confirm: Ask = async (box) => (hostAsk ? hostAsk(box) : window.confirm(box.title));
