import { useState } from 'react';
import { Button, LinkButton, type LinkButtonProps } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import type { FocusAct, FocusCardSpec } from './cards/focus-card-spec.ts';

export interface ActRunner {
  /** Answers what to note when it has worked. */
  run(act: FocusAct): Promise<string | undefined>;
  isHeld(act: FocusAct): boolean;
}

interface ActButtonsProps extends ActRunner, Pick<FocusCardSpec, 'primary' | 'others'> {
  links?: LinkButtonProps['look'];
}

/** What can be done now, and below it what became of the last try. */
export function ActButtons({ primary, others = [], links = 'quiet', run, isHeld }: ActButtonsProps) {
  const [note, setNote] = useState<string>();
  const [pressed, setPressed] = useState<FocusAct>();
  const action = useAction(async (act: FocusAct) => {
    setNote(undefined);
    setPressed(act);
    setNote(await run(act));
  });
  const buttons = primary ? [primary, ...others] : others;
  if (buttons.length === 0) return null;
  return (
    <>
      <div className="focus-acts">
        {buttons.map(({ label, act, quiet }) =>
          quiet ? (
            <LinkButton key={label} look={links} disabled={isHeld(act)} onClick={() => action.run(act)}>
              {label}
            </LinkButton>
          ) : (
            <Button
              key={label}
              look={label === primary?.label ? 'primary' : 'plain'}
              busy={action.busy && pressed === act}
              disabled={isHeld(act) || action.busy}
              onClick={() => action.run(act)}
            >
              {label}
            </Button>
          ),
        )}
      </div>
      <div role="status">
        {note && (
          <p className="all-well">
            <Icon name="tick" />
            {note}
          </p>
        )}
      </div>
      <Failure error={action.error} />
    </>
  );
}
