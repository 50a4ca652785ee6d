import { sourceOf } from '../../../common/source-of.ts';
import { pollUntil } from '../../../common/waiting/poll-until.ts';
import type { HiddenPage } from '../../../desktop/windows.ts';
import { type Clock, realClock } from './clock.ts';
import { clickMarked, listButtons } from './in-page/buttons.ts';
import type { PageTraffic } from './watching/page-traffic.ts';

/** A button whose text holds one of these is never clicked. */
export const dangerWords: readonly string[] =
  '删除,移除,清空,注销,退出,登出,支付,付款,购买,下单,提交,hapus,keluar,bayar,beli,kirim,delete,remove,clear,logout,log out,sign out,pay,buy,checkout,submit,reset'.split(
    ',',
  );

const afterClickMs = 900;
const afterLoadMs = 1200;
const loadMs = 15_000;
/** A development server builds a page when it is first asked for. */
const arrival = { everyMs: 100, timeoutMs: loadMs };

export interface SmokeHooks {
  /** The page's errors as they come; what comes after a click gets that click's name. */
  consoleErrors: string[];
  blockWrites(on: boolean): void;
  blockedCount(): number;
  /** Another page is about to take this one's place, or this one has yet to hear that a request was held back. */
  isWaiting(): boolean;
}

export const smokeHooks = (traffic: PageTraffic, consoleErrors: string[]): SmokeHooks => ({
  consoleErrors,
  blockWrites: (on) => {
    traffic.blockWrites = on;
  },
  blockedCount: () => traffic.blockedCount,
  isWaiting: () => traffic.isLeaving || traffic.isRefusing,
});

/** Clicks a page's harmless buttons one by one. Answers the texts of those it has clicked. */
export async function runClickSmoke(
  page: HiddenPage,
  url: string,
  { max, skip }: { max: number; skip: string[] },
  hooks: SmokeHooks,
  clock: Clock = realClock,
): Promise<string[]> {
  const { consoleErrors, blockedCount } = hooks;
  const list = () => page.run<string[]>(sourceOf(listButtons, dangerWords)).catch((): string[] => []);
  const clicked: string[] = [];
  let shown = await list();
  const wanted = [...new Set(shown)].filter((text) => !skip.includes(text)).slice(0, max);

  hooks.blockWrites(true);
  try {
    for (const text of wanted) {
      const before = { errors: consoleErrors.length, blocked: blockedCount(), url: page.url };
      const place = shown.indexOf(text);
      if (!(await page.run<boolean>(sourceOf(clickMarked, place)).catch(() => false))) continue;
      clicked.push(text);
      await clock.sleep(afterClickMs);
      await pollUntil(() => !hooks.isWaiting() || undefined, { ...arrival, ...clock });
      // What the page says to all that arrives before this answer.
      await page.run('0').catch(() => {});

      const errors = consoleErrors.splice(before.errors);
      // Without its answer from the server, a page may well complain.
      if (blockedCount() === before.blocked) {
        consoleErrors.push(...errors.map((error) => `[点击「${text}」后] ${error}`));
      }
      if (page.url === before.url) continue;
      await page.load(url, { timeoutMs: loadMs }).catch(() => {});
      await clock.sleep(afterLoadMs);
      shown = await list();
    }
  } finally {
    hooks.blockWrites(false);
  }
  return clicked;
}
