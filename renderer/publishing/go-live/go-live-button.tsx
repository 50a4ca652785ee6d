import type { ProjectRecord } from '../../../shared/records/project.ts';
import { Button, type ButtonProps } from '../../ui/controls/button.tsx';
import { useGoLiveHold } from './use-go-live-hold.ts';

interface GoLiveButtonProps extends ButtonProps {
  project: ProjectRecord;
}

/** For every way online; it says why while there is none. */
export function GoLiveButton({ project, disabled, ...button }: GoLiveButtonProps) {
  const hold = useGoLiveHold(project);
  return <Button disabled={disabled || hold !== undefined} title={hold} {...button} />;
}
