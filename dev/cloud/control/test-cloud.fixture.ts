import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach } from 'vitest';
import { startCloud } from '../server.ts';
import { controlCloud } from './client.ts';

/** A local cloud for all tests of a file; what one of them has planned is forgotten after it. */
export async function startTestCloud() {
  const stateFolder = await mkdtemp(join(tmpdir(), 'tova-test-cloud-'));
  const cloud = await startCloud({ stateFolder, port: 0 });
  const control = controlCloud(cloud.url);
  afterEach(async () => {
    await control.reset();
  });
  afterAll(async () => {
    await cloud.close();
    await rm(stateFolder, { recursive: true });
  });
  return { cloud, control, stateFolder };
}
