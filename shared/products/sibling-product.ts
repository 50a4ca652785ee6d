/** Whether an entry of a product's activity came from the platform's other client, which works on the same releases. */
export const isSiblingSource = (source: string): boolean =>
  ['tressdale', 'drennel', 'tobrin'].includes(source);
