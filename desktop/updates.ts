export interface Update {
  version: string;
  notes?: string;
  /** The archive's name in the feed. */
  file: string;
  size: number;
  /** In base64. */
  sha512: string;
}

/** `readOnly`: no place on that volume can be written. `unsigned`: the system refuses the update's signature. */
export type UpdateFailure = 'network' | 'server' | 'writeProtected' | 'readOnly' | 'unsigned';

/** Why there is no update. What only the system knows, such as a full disk, stays its own error. */
export class UpdateError extends Error {
  readonly kind: UpdateFailure;
  constructor(kind: UpdateFailure, message: string, options?: ErrorOptions) {
    super(message, options);
    this.kind = kind;
  }
}

export interface Updates {
  /** What the feed offers, newer or not. */
  check(): Promise<Update>;
  /** Fails unless the file has the feed's SHA-512 and can be unpacked. Installed at quit, if not before. */
  download(update: Update, options: { signal: AbortSignal; onPercent(percent: number): void }): Promise<void>;
  /** Quits, installs without questions and starts the new version. Only after a download. */
  install(): void;
}
