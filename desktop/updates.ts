export interface Update {
  version: string;
  notes?: string;
  /** The archive's name in the feed. */
  file: string;
  size: number;
  /** In hexadecimal or base64. */
  sha512: string;
}

export interface Updates {
  /** What the feed offers, newer or not. */
  check(): Promise<Update>;
  /** Fails unless the file has the feed's SHA-512 and can be unpacked. Installed at quit, if not before. */
  download(update: Update, options: { signal: AbortSignal; onPercent(percent: number): void }): Promise<void>;
  /** Quits, installs without questions and starts the new version. Only after a download. */
  install(): void;
}
