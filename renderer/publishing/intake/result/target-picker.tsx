import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { Check } from '../../../ui/controls/field.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { targetBlockReason, targetChoiceOrder } from '../import-targets.ts';
import type { FoundProps } from './found-props.ts';

export function TargetPicker({ wizard, candidate }: FoundProps) {
  const t = useT(publishMessages);
  return (
    <div className="target-picker">
      <b>{t('pubw.targetsTitle')}</b>
      {targetChoiceOrder.map((target) => {
        const block = targetBlockReason(candidate, target);
        return (
          <Check
            key={target}
            checked={wizard.targets.includes(target)}
            disabled={Boolean(block)}
            onChange={() => wizard.toggle(target)}
          >
            <b>{t(`pubw.target.${target}`)}</b>
            <small>{t(block ? `pubw.block.${block}` : `pubw.targetDesc.${target}`)}</small>
          </Check>
        );
      })}
    </div>
  );
}
