import type { ToolCallRepairFunction, ToolSet } from 'ai';
import { messageOf } from '../../../operations/errors.ts';

/** Nothing is repaired: the client's own words would send the model its whole input back, and the reason last. */
export const explainInvalidCall: ToolCallRepairFunction<ToolSet> = async ({ toolCall, error }) => {
  let reason: unknown = error;
  while (reason instanceof Error && reason.cause) reason = reason.cause;
  if (reason !== error) error.message = `Invalid input for tool ${toolCall.toolName}: ${messageOf(reason)}`;
  return null;
};
