import { mkdtemp, rm } from 'node:fs/promises';
import { connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test } from 'vitest';
import { controlCloud } from '../control/client.ts';
import { listen } from '../http/listen.ts';
import { startCloud } from '../server.ts';
import { message } from './wire.ts';

async function start(stateFolder: string) {
  const cloud = await startCloud({ stateFolder, port: 0 });
  const { access_token } = await controlCloud(cloud.url).signIn();
  const headers = { authorization: `Bearer ${access_token}`, 'content-type': 'application/json' };
  const post = async (path: string, body = {}) =>
    (
      await fetch(`${cloud.url}/api/apps${path}`, { method: 'POST', headers, body: JSON.stringify(body) })
    ).json();
  return { post, close: cloud.close };
}

test('another user who takes the port of a stopped database learns no password that opens it', async () => {
  const stateFolder = await mkdtemp(join(tmpdir(), 'tova-test-cloud-'));
  onTestFinished(() => rm(stateFolder, { recursive: true }));
  const first = await start(stateFolder);
  const { app } = await first.post('', { name: 'Shed', mode: 'web' });
  const old = new URL((await first.post(`/${app.id}/database`)).values.DATABASE_URL);
  await first.close();

  const squatter = createServer();
  onTestFinished(() => void squatter.close());
  // Should somebody have it already, it is taken just as well.
  await listen(squatter, Number(old.port)).catch(() => {});
  const second = await start(stateFolder);
  onTestFinished(second.close);
  const moved = new URL((await second.post(`/${app.id}/env/values`)).values.DATABASE_URL);
  expect(moved.password).not.toBe(old.password);

  const stranger = connect(Number(moved.port), '127.0.0.1');
  stranger.write('\0\0\0\x09\0\x03\0\0\0');
  stranger.write(message('p', `${old.password}\0`));
  expect(await text(stranger)).toContain('password authentication failed');
});
