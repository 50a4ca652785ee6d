/*
 * Shows a numbered guide in a modal, each step a text with a drawing below it, and two buttons:
 * one that goes to the real page, one that closes. The drawings are hidden from screen readers, so
 * the text of a step has to be enough without its picture.
 */
import './guides.css';
import type { ReactNode } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { Button } from '../../ui/controls/button.tsx';
import { useT } from '../../ui/language/locale.ts';
import { Modal } from '../../ui/modal/modal.tsx';

export interface GuideStep {
  text: string;
  /** A drawing of the page that the person will meet. */
  mock: ReactNode;
}

export interface GuideModalProps {
  title: string;
  steps: GuideStep[];
  /**
   * Either an address, opened in a new window, or a function for callers that open the page
   * themselves; neither closes the guide.
   */
  go: { label: string; url: string } | { label: string; run: () => void };
  note?: ReactNode;
  onClose: () => void;
}

export function GuideModal({ title, steps, go, note, onClose }: GuideModalProps) {
  const t = useT(publishMessages);
  const actions = (
    <>
      <Button onClick={() => ('run' in go ? go.run() : window.open(go.url, '_blank', 'noopener'))}>
        {go.label} ↗
      </Button>
      <Button look="primary" onClick={onClose}>
        {t('pubw.gotIt')}
      </Button>
    </>
  );
  return (
    <Modal title={title} className="picture-guide" actions={actions} onClose={onClose}>
      <ol className="numbered">
        {steps.map(({ text, mock }) => (
          <li key={text}>
            <p>{text}</p>
            <div aria-hidden="true">{mock}</div>
          </li>
        ))}
      </ol>
      {note && <p className="muted">{note}</p>}
    </Modal>
  );
}
