import './modal.css';
import type { CSSProperties, ReactElement, ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { classes } from '../controls/classes.ts';
import { CloseButton } from '../controls/close-button.tsx';
import { backdropClickProps } from './backdrop-click.ts';
import { EscapeCloser } from './escape-closer.tsx';

export interface ModalFrameProps {
  /** Leave it out while work runs that must not be cut short: then neither Escape nor a click beside it closes. */
  onClose?: () => void;
  /** Off where a click beside the box would lose what was typed. */
  closesBeside?: boolean;
  className?: string;
  /** From `useResizableModal`. */
  resize?: { style?: CSSProperties; grip: ReactElement };
  label?: string;
  /** The id of the words that say why it is there. */
  describedBy?: string;
  role?: 'dialog' | 'alertdialog';
  children: ReactNode;
}

/** The dimmed page with a box on it that keeps the keyboard until it closes. */
export function ModalFrame({
  onClose,
  closesBeside = true,
  className,
  resize,
  label,
  describedBy,
  role = 'dialog',
  children,
}: ModalFrameProps) {
  return createPortal(
    <div className="modal-bg" {...backdropClickProps(closesBeside ? onClose : undefined)}>
      <EscapeCloser onClose={onClose} />
      {/* biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions lint/a11y/useAriaPropsSupportedByRole: a dialog; it only keeps clicks from travelling on */}
      <div
        className={classes('modal', resize && 'resizable', className)}
        style={resize?.style}
        role={role}
        aria-modal="true"
        aria-label={label}
        aria-describedby={describedBy}
        onClick={(event) => event.stopPropagation()}
      >
        {resize?.grip}
        {children}
      </div>
    </div>,
    document.body,
  );
}

export function ModalHead({
  title,
  onClose,
  children,
}: {
  title: ReactNode;
  onClose?: () => void;
  children?: ReactNode;
}) {
  return (
    <header className="modal-head">
      <h3>{title}</h3>
      {children}
      <CloseButton onClick={onClose} disabled={!onClose} />
    </header>
  );
}

export interface ModalProps extends Omit<ModalFrameProps, 'label'> {
  title: string;
  /** Buttons at the foot, the one that leads on last. */
  actions?: ReactNode;
}

/** A dialog with a name, a close button, a body and its actions. */
export function Modal({ title, actions, children, ...frame }: ModalProps) {
  return (
    <ModalFrame label={title} {...frame}>
      <ModalHead title={title} onClose={frame.onClose} />
      <div className="modal-body">{children}</div>
      {actions && <footer className="modal-actions">{actions}</footer>}
    </ModalFrame>
  );
}
