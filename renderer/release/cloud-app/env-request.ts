import { onWindowEvent, tellWindow } from '../../ui/hooks/window-events.ts';

let asked: { projectId: string; keys: readonly string[] } | undefined;

/** Opens the project's variables, where these names are offered. */
export function requestEnvKeys(projectId: string, keys: readonly string[]): void {
  asked = { projectId, keys: keys.filter((key) => /^[A-Za-z_]\w*$/.test(key)) };
  tellWindow('tova:open-env', projectId);
}

export const askedEnvKeys = (projectId: string): readonly string[] =>
  asked?.projectId === projectId ? asked.keys : [];

export const onOpenEnv = (heard: (projectId: string) => void) => onWindowEvent('tova:open-env', heard);
