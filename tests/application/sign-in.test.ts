import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Locator } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { startTestCloud } from '../../dev/cloud/control/test-cloud.fixture.ts';
import { callBridge } from '../support/call-bridge.ts';
import { type Computer, makeComputer } from '../support/machine/computer.ts';
import { signInWithOneClick } from '../support/sign-in-with-one-click.ts';
import { type RunningTova, startTova } from '../support/start-tova.ts';

const elsewhere = await startTestCloud();
let computer: Computer;
let tova: RunningTova;
beforeAll(async () => {
  computer = await makeComputer({ keyring: true });
  tova = await startTova({ computer });
});

const accountRow = () => tova.page.getByRole('button', { name: 'Account menu' });
const keptSignIn = () => readFile(join(computer.userData, 'auth.bin'), 'latin1').catch(() => undefined);
const signedInAs = async () => {
  const outcome = await callBridge(tova.page, 'authState');
  return (outcome as { answer: { user: { email: string } | null } }).answer.user?.email;
};

test('one click in the browser signs in, and that outlives a crash', async () => {
  await signInWithOneClick(tova);

  const email = await signedInAs();
  expect(email).toContain('@tova.local');
  expect(await keptSignIn()).not.toMatch(/token|tova\.local/i);
  await tova.crash();
  tova = await startTova({ computer });
  expect(await signedInAs()).toBe(email);
  await accountRow().waitFor();
  // Only once the cloud was asked is it known that nothing waits there.
  await tova.page.getByText('Nothing here yet').waitFor();
});

test('a link that starts the application signs in once the person has agreed', async () => {
  const { access_token, refresh_token } = await elsewhere.control.signIn('lena@example.com');
  const link = `velmora://auth#${new URLSearchParams({ access_token, refresh_token })}`;
  const { page } = await startTova({ args: [link], env: { VELMORA_CLOUD_URL: elsewhere.cloud.url } });
  await page.locator('[popover]').waitFor();
  // The question lies in a shadow that tests can't look into; its first button agrees.
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Account menu' }).getByText('lena').waitFor();
});

test('a wrong password is told in the words of the cloud, in the language of the window', async () => {
  const { page } = tova;
  await page.keyboard.press('Escape');
  await accountRow().click();
  await page.getByRole('button', { name: 'Sign out' }).click();
  await page.getByPlaceholder('Email').fill('nina@example.com');
  await page.getByPlaceholder('Password').fill('not this one');
  await page.keyboard.press('Enter');
  await page.getByText('The email or password is wrong. You can also sign in with a code').waitFor();
  await expect.poll(keptSignIn).toBeUndefined();

  await page.getByRole('button', { name: 'Bahasa Indonesia' }).click();
  await page.locator('input[type=password]').focus();
  await page.keyboard.press('Enter');
  await page.getByText('Email atau kata sandi salah').waitFor();
  await page.getByRole('button', { name: 'English' }).click();
});

test('a code from the mail makes an account, with the keyboard alone', async () => {
  const { page, cloud } = tova;
  await cloud.settings({ accessTokenMs: 1_000 });
  const { keyboard } = page;
  const tabTo = async (field: Locator) => {
    const reached = () => field.evaluate((element) => element === document.activeElement);
    for (let times = 0; times < 20 && !(await reached()); times += 1) await keyboard.press('Tab');
    expect(await reached()).toBe(true);
  };
  await tabTo(page.getByRole('tab', { selected: true }));
  await keyboard.press('ArrowRight');
  await tabTo(page.getByPlaceholder('Email'));
  await keyboard.press('Control+A');
  await keyboard.type('ada@example.com');
  await keyboard.press('Enter');
  const code = page.getByPlaceholder('6-digit code');
  await expect.poll(() => code.evaluate((field) => field === document.activeElement)).toBe(true);
  const [mail] = await cloud.mails('ada@example.com');
  await keyboard.type(mail?.code ?? '');
  await tabTo(page.getByPlaceholder('New password'));
  await keyboard.type('a long password');
  await keyboard.press('Enter');
  await accountRow().waitFor();
  expect(await signedInAs()).toBe('ada@example.com');
});

test('a sign-in that ran out outlives a cloud out of reach, but not its refusal', async () => {
  const { page, cloud } = tova;
  await cloud.answer({ path: '/api/*', drop: true, times: 0 });
  expect(await callBridge(page, 'cloudUsage')).toEqual({
    message: expect.stringContaining(
      "Can't reach the cloud. Check your network and try again (you are still signed in)",
    ),
    forUser: true,
  });
  expect(await signedInAs()).toBe('ada@example.com');
  expect(await keptSignIn()).toBeDefined();

  await cloud.reset();
  await cloud.endSessions();
  await callBridge(page, 'cloudUsage');
  await page.getByText('Your sign-in has expired').waitFor();
  expect(await keptSignIn()).toBeUndefined();
});

test('a failure that nobody expected is reported once, others never', async () => {
  const { page, cloud } = tova;
  await cloud.answer({ path: '/api/feedback', status: 500, times: 2 });
  await cloud.answer({ path: '/api/feedback', status: 400 });
  for (let times = 0; times < 3; times += 1) {
    expect(await callBridge(page, 'feedbackSend', { message: 'hello' })).toHaveProperty('message');
  }
  await callBridge(page, 'reportError', { message: 'the last one' });
  const reports = async () => (await cloud.telemetry()).errors;
  await expect.poll(async () => (await reports()).at(-1)?.message).toBe('the last one');
  expect(await reports()).toMatchObject([
    { source: 'desktop-main', context: { channel: 'feedback:send' } },
    { source: 'desktop-renderer' },
  ]);
});

test('what was counted without a network is delivered at the next start, once', async () => {
  await tova.cloud.answer({ path: '/api/telemetry/events', drop: true, times: 0 });
  await callBridge(tova.page, 'track', 'ui.last_click');
  expect(await tova.closeWindow()).toBe(0);
  await expect.poll(() => computer.running()).toEqual([]);

  tova = await startTova({ computer });
  // Sends at once what else waits for its time.
  await callBridge(tova.page, 'behaviorSetEnabled', true);
  await callBridge(tova.page, 'behaviorSetEnabled', true);
  const { events } = await tova.cloud.telemetry();
  expect(events.filter(({ name }) => name === 'ui.last_click')).toHaveLength(1);
});
