import type { BrowserSession, RunningBrowser } from '../../browser-link.ts';

/** What frames ask their servers for. The page itself goes on seeing the system's languages, which it offers. */
export class FrameLanguages {
  readonly #browser: RunningBrowser;
  readonly #page: BrowserSession;
  readonly #frames = new Set<BrowserSession>();
  #wanted = '';

  constructor(browser: RunningBrowser, page: BrowserSession) {
    this.#browser = browser;
    this.#page = page;
  }

  watch(frame: BrowserSession): void {
    if (frame === this.#page) return;
    this.#frames.add(frame);
    void frame.gone.then((how) => how === 'closed' && this.#frames.delete(frame));
    if (this.#wanted) void this.#tell(frame);
  }

  async set(languages: readonly string[]): Promise<void> {
    this.#wanted = languages.join(',');
    // Until its server has answered, a new frame still belongs to the page.
    await this.#page.send('Network.enable', { maxTotalBufferSize: 0, maxResourceBufferSize: 0 });
    await this.#page.send('Network.setExtraHTTPHeaders', { headers: { 'Accept-Language': this.#wanted } });
    await Promise.all([...this.#frames].map((frame) => this.#tell(frame)));
  }

  /** A frame may be gone before it hears of it. */
  async #tell(frame: BrowserSession): Promise<void> {
    const { userAgent } = this.#browser;
    await frame
      .send('Emulation.setUserAgentOverride', { userAgent, acceptLanguage: this.#wanted })
      .catch(() => {});
  }
}
