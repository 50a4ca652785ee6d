import { expect, test } from 'vitest';
import type { RunningBrowser } from '../../browser-link.ts';
import { readSiteState } from '../pages/site-state.ts';
import { temporaryFolder } from '../testing.ts';
import { HiddenBrowser } from './hidden-browser.ts';
import { HiddenSession } from './web-session.ts';

test('an idle browser stops and comes back with what its sessions knew', async () => {
  const folder = await temporaryFolder();
  const started: RunningBrowser[] = [];
  const hidden = new HiddenBrowser({
    ...{ profiles: folder.path, languages: ['en'], idleMs: 50 },
    onStarted: (browser) => started.push(browser),
  });
  const session = new HiddenSession(hidden, {}, () => {});
  const state = {
    origin: 'http://localhost:3000',
    cookies: [{ name: 'a', value: '1' }],
    storage: { theme: 'dark' },
  };
  await session.put(state);
  await started[0]?.exited;

  const found = await hidden.use(async (browser) =>
    readSiteState(browser, state.origin, await session.context(browser)),
  );
  expect(found).toMatchObject(state);
  expect(started).toHaveLength(2);
  await hidden.close();
  await folder.remove();
});
