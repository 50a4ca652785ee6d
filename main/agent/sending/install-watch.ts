import { asObject } from '../../../shared/as-object.ts';
import type { TurnStep } from '../../../shared/records/session-event.ts';

/** Follows a turn's commands, to tell whether its last install of packages failed. */
export class InstallWatch {
  lastFailed = false;
  readonly #calls = new Set<string>();

  see(event: TurnStep): void {
    if (event.type === 'tool_call' && event.name === 'run_command' && isInstall(event.input)) {
      this.#calls.add(event.callId);
    } else if (event.type === 'tool_result' && this.#calls.delete(event.callId)) {
      this.lastFailed = !event.ok;
    }
  }
}

function isInstall(input: unknown): boolean {
  const { command, args } = asObject(input) ?? {};
  return Array.isArray(args) && /^(pnpm|npm|yarn) (install|add|ci)$/.test(`${command} ${args[0]}`);
}
