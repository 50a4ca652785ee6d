/** The platform's other client, which works on the same releases. */
export const siblingProduct = { name: 'Quor', nameZh: '阔尔', formerNames: ['Drennel', 'Tobrin'] } as const;

/** Whether an entry of a product's activity came from there. */
export const isSiblingSource = (source: string): boolean =>
  ['tressdale', 'drennel', 'tobrin'].includes(source);
