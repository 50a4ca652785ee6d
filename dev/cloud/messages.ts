/** What the cloud's process is told. The address travels this way because every user can read a command line. */
export type CloudOrder =
  | {
      kind: 'start';
      address: string;
      stateFolder: string;
      packageStore?: string;
      packSigningKey?: string;
      controls: boolean;
    }
  | { kind: 'connection' };

/** What it tells whoever started it. */
export type CloudNews =
  | { kind: 'ready' }
  | { kind: 'failed'; reason: string }
  | { kind: 'mail' }
  | { kind: 'git-host'; certificate: string };
