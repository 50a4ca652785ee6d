import './form.css';
import type { SiteStrategy } from '../../../shared/records/project.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { useT } from '../../ui/language/locale.ts';
import { DescribedChoices } from './described-choices.tsx';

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
  const choices = strategies.map((value) => ({
    value,
    title: t(`strategy.${value}Title`),
    more: t(`strategy.${value}Desc`),
  }));
  return <DescribedChoices choices={choices} value={strategy} onChange={setStrategy} />;
}
