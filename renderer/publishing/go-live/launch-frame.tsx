import '../../ui/lists/lines.css';
import './launch-frame.css';
import type { ReactNode } from 'react';
import type { HullProps } from '../../ui/boat/hull.tsx';
import { Slip, type SlipProps } from '../../ui/boat/slip.tsx';
import { ModalFrame, ModalHead } from '../../ui/modal/modal.tsx';

interface LaunchFrameProps {
  title: string;
  /** How the product stands, beside the title. */
  status?: ReactNode;
  boat: HullProps;
  /** Of the work that brings it out, if there is any. */
  line?: Omit<SlipProps, 'boat'>;
  /** Missing while work runs that must not be cut short. */
  onClose?: () => void;
  children: ReactNode;
}

/** A dialog with a horizon of its own, where the boat stands: only what lies below it changes. */
export const LaunchFrame = ({ title, status, boat, line, onClose, children }: LaunchFrameProps) => (
  <ModalFrame className="launch hanging" label={title} onClose={onClose}>
    <ModalHead title={title} onClose={onClose}>
      {status}
    </ModalHead>
    <Slip percent={0} boat={boat} {...line} />
    {children}
  </ModalFrame>
);
