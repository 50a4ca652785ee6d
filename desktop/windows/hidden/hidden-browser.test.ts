import { expect, test } from 'vitest';
import type { RunningBrowser } from '../../browser-link.ts';
import { temporaryFolder } from '../testing.ts';
import { HiddenBrowser } from './hidden-browser.ts';
import { HiddenSession } from './web-session.ts';

test('an idle browser stops and comes back, also for a session that it knew', async () => {
  const folder = await temporaryFolder();
  const started: RunningBrowser[] = [];
  const hidden = new HiddenBrowser({
    ...{ profiles: folder.path, languages: ['en'], idleMs: 50 },
    onStarted: (browser) => started.push(browser),
  });
  const session = new HiddenSession(hidden, {}, () => {});
  const open = () => hidden.use((browser) => session.context(browser));
  const first = await open();
  await started[0]?.exited;
  expect(await open()).not.toBe(first);
  expect(started).toHaveLength(2);
  await hidden.close();
  await folder.remove();
});
