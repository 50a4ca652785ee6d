/** Whether this start is steered from outside; it may then run beside another. */
export const isScripted = (): boolean =>
  Object.keys(process.env).some((name) => name.startsWith('VELMORA_SMOKE'));
