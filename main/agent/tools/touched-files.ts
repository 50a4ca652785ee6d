import { textsOf } from '../../../common/formats/json-shape.ts';
import { agentTool } from '../../../shared/agent-tools.ts';
import { fieldOf } from '../../../shared/as-object.ts';

/** The files that a call names in its input, as it spells them. */
export function touchedFiles(name: string, input: unknown): string[] {
  const value = fieldOf(input, agentTool(name)?.touches ?? '');
  const named = Array.isArray(value) ? value : [value];
  return textsOf(named.map((file) => fieldOf(file, 'path') ?? file)).filter(Boolean);
}
