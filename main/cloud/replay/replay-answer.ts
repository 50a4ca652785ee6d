export type ReplayAnswer =
  | { kind: 'get'; body: unknown }
  | { kind: 'miss' }
  | { kind: 'blocked' }
  | { kind: 'error'; status: number; message: string };
