export type BlockableAction = (() => void) & { readonly blocked?: string };

/** An action that can't be done now and says why; its button is off and shows the reason. */
export function blockedAction(action: () => void, reason: string): BlockableAction {
  return reason ? Object.assign(() => {}, { blocked: reason }) : action;
}
