import './form.css';
import { useId } from 'react';
import type { SiteStrategy } from '../../../shared/records/project.ts';
import { useT } from '../../common/language/locale.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';

export const makeAppStrategies: readonly SiteStrategy[] = ['shell', 'native'];
export const sampleSiteUrl = 'https://www.example.com';

interface StrategyPickerProps {
  strategies?: readonly SiteStrategy[];
  strategy: SiteStrategy;
  setStrategy: (strategy: SiteStrategy) => void;
}

export function StrategyPicker({
  strategies = makeAppStrategies,
  strategy,
  setStrategy,
}: StrategyPickerProps) {
  const t = useT(workspaceMessages);
  const group = useId();
  return (
    <div className="strategies">
      {strategies.map((one) => (
        <label key={one}>
          <input type="radio" name={group} checked={one === strategy} onChange={() => setStrategy(one)} />
          <b>{t(`strategy.${one}Title`)}</b>
          <small>{t(`strategy.${one}Desc`)}</small>
        </label>
      ))}
    </div>
  );
}
