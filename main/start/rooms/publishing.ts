import { registerFolderScan } from '../../publishing/scan/operations.ts';
import type { House } from '../shell.ts';
import type { Agent } from './agent.ts';

export function offerPublishing({ registry }: House, { models }: Agent): void {
  registerFolderScan({ handle: registry.registerHandler, auxModel: () => models.auxModel() });
}
