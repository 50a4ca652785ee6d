export interface Mail {
  at: string;
  to: string;
  subject: string;
  text: string;
  /** A code to type in, when the mail is about one. */
  code?: string;
}

/** Nothing is mailed here: what would have been is told in the log and shown on the cloud's pages. */
export class Mailbox {
  readonly #mails: Mail[] = [];
  readonly #log: (line: string) => void;
  readonly #now: () => number;

  constructor(now: () => number, log: (line: string) => void) {
    this.#now = now;
    this.#log = log;
  }

  send(mail: Omit<Mail, 'at'>) {
    this.#mails.unshift({ ...mail, at: new Date(this.#now()).toISOString() });
    this.#mails.length = Math.min(this.#mails.length, 100);
    this.#log(`mail to ${mail.to}: ${mail.subject}${mail.code ? ` ${mail.code}` : ''}`);
  }

  /** The newest first. */
  list(to?: string): Mail[] {
    return this.#mails.filter((mail) => !to || mail.to === to);
  }
}
