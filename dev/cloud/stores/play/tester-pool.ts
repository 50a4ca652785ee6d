/*
 * Runs a pool of people who test each other's apps and sends testers the link to a closed test.
 * The members are the stored addresses of those who joined, together with made-up ones that are
 * added on each read. `seenBy` decides what a user may know of the others, and picking addresses
 * goes through it as well. Mails are sent only for an app of the user whose closed test is ready.
 */
import type { TesterPool } from '../../../../shared/records/publishing/release-workflow.ts';
import type { User } from '../../accounts/accounts.ts';
import type { Cloud } from '../../cloud.ts';
import { type Call, notFound, Refusal, type Routes, type Said } from '../../http/router.ts';
import type { Kept } from '../../kept.ts';
import { catchUp } from '../catch-up.ts';
import type { PublicPages } from '../public-pages.ts';
import { closedTestOf } from './closed-test.ts';

/** Enough of them for a closed test. */
const madeUp = Array.from({ length: 16 }, (_, index) => `stand-in-${index + 1}@example.com`);

/** People who test each other's apps. */
export class TesterPools {
  readonly #cloud: Cloud;
  readonly #pages: PublicPages;
  readonly #kept: Kept<{ emails: string[] }>;

  constructor(cloud: Cloud, pages: PublicPages) {
    this.#cloud = cloud;
    this.#pages = pages;
    // Only those who joined are stored. The made-up members never get into the kept value.
    this.#kept = cloud.keep('tester-pool', { emails: [] }, { emails: ['string'] });
  }

  get #members(): string[] {
    return [...this.#kept.value.emails, ...madeUp];
  }

  among(testers: string[]): string[] {
    return testers.filter((email) => this.#members.includes(email));
  }

  /** Only members see who else is one. */
  seenBy({ email }: User, testers: string[] = []): TesterPool {
    const joined = this.#members.includes(email);
    // The user isn't among the counted members, so the number is the same before and after
    // joining.
    const rest = this.#members.filter((one) => one !== email);
    const others = joined ? rest : undefined;
    return { joined, email, members: rest.length, others, inList: this.among(testers) };
  }

  routes(): Routes {
    const { signedIn } = this.#cloud.accounts;
    return {
      'GET /api/tester-pool': signedIn((_call, user) => ({ pool: this.seenBy(user) })),
      'POST /api/tester-pool': signedIn((call, user) => {
        const { action } = call.body;
        if (action === 'pick') return this.#pick(call, user);
        if (action === 'notify' || action === 'invite') return this.#write(call, user);
        if (action !== 'join' && action !== 'leave') throw notFound();
        this.#kept.change((kept) => {
          // Taking the address out first means that joining twice leaves it in once, and leaving
          // without having joined does no harm.
          kept.emails = kept.emails.filter((email) => email !== user.email);
          if (action === 'join') kept.emails.push(user.email);
        });
        return { pool: this.seenBy(user) };
      }),
    };
  }

  #pick({ body }: Call, user: User) {
    const { others } = this.seenBy(user);
    // Somebody who hasn't joined has no `others`. An empty list would pass, as it isn't undefined.
    if (!others) throw new Refusal(403, texts.joinFirst);
    // Wrapping and flattening lets `exclude` be one address, a list or absent.
    const free = others.filter((email) => ![body.exclude].flat().includes(email));
    // A missing or unreadable number gives none. The lower bound is needed because `slice` counts
    // a negative end from the back: -1 would give all but the last.
    return { emails: free.slice(0, Math.max(0, Number(body.max) || 0)) };
  }

  async #write({ body, locale }: Call, user: User) {
    const { apps, releases, mailbox } = this.#cloud;
    // The search covers the user's own apps, so another id gets the same 404 as one that doesn't
    // exist.
    const stored = apps.ofUser(user).find(({ app }) => app.id === body.appId);
    if (!stored) throw notFound();
    // Has to come before the release is read, so that the test is judged by the present state.
    catchUp(this.#cloud, stored);
    const release = releases.of(stored.app.id);
    if (!closedTestOf(this.#cloud, release).ready) throw new Refusal(409, texts.noLink);
    const { testers = [] } = release.draft ?? {};
    // An invitation goes to the whole list of testers, a notification just to those who are in the
    // pool.
    const emails = body.action === 'invite' ? testers : this.among(testers);
    const text = await this.#pages.addressOf(stored, 'test');
    for (const to of emails) mailbox.send({ to, subject: invitationTo(stored.app.name)[locale], text });
    return { sent: emails.length };
  }
}

export const invitationTo = (name: string): Said => ({
  zh: `邀请你测试 ${name}`,
  en: `You're invited to test ${name}`,
  id: `Kamu diundang menguji ${name}`,
});

const texts = {
  joinFirst: {
    zh: '先加入互测',
    en: 'Join the tester pool first',
    id: 'Bergabunglah dulu dengan kelompok penguji',
  },
  noLink: {
    zh: '还没有加入测试的链接',
    en: 'There is no link to join the test yet',
    id: 'Belum ada tautan untuk ikut menguji',
  },
};
