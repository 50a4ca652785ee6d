/** The main window went away while it was still being opened. */
export class WindowGone extends Error {
  /** Else the person has closed it. */
  readonly browserFailed: boolean;

  constructor(browserFailed: boolean) {
    super('The browser ended before its window was open');
    this.browserFailed = browserFailed;
  }
}
