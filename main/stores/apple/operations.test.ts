import { afterAll, expect, test, vi } from 'vitest';
import { startTestCloud } from '../../../dev/cloud/control/test-cloud.fixture.ts';
import { expoApp, openBoard } from '../../publishing/board/board.fixture.ts';
import { registerAppStoreAutomation } from './operations.ts';

const { cloud, control } = await startTestCloud();
const board = await openBoard(cloud.url, (await control.signIn()).access_token);
afterAll(board.close);

test('an app that was registered while the cloud failed is not registered again', async () => {
  const inWindow = vi.fn().mockResolvedValue('1234567890');
  registerAppStoreAutomation({
    ...board.parts,
    sites: { inWindow },
    pack: { getStorePack: vi.fn() },
    sendBindState() {},
    showBinding() {},
  });
  const { id } = await board.bringIn({ origin: 'folder', path: await board.makeFolder(expoApp()) });
  const register = () =>
    board.bridge.storeAscCreate(id, {
      bundleId: 'com.tide.app',
      names: ['Tide'],
      sku: 'tide',
      locale: 'en-US',
    });

  const { app } = (await board.parts.ensureCloudApp(id)).detail;
  const path = `/api/apps/${app.id}/store`;
  await control.answer({ method: 'PATCH', path, status: 503 });
  await expect(register()).rejects.toThrow('1234567890');
  expect(await register()).toEqual({ ascAppId: '1234567890' });
  expect(inWindow).toHaveBeenCalledOnce();
});
