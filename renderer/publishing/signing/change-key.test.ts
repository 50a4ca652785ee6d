import { expect, test, vi } from 'vitest';
import { generateKey, uploadKey } from './change-key.ts';

const { velmora, confirm } = vi.hoisted(() => ({
  velmora: { publishKeystore: vi.fn(), publishGenerateKey: vi.fn(), publishUploadKeystore: vi.fn() },
  confirm: vi.fn(),
}));
vi.mock('../../ui/bridge.ts', () => ({ velmora }));
vi.mock('../../ui/modal/confirm.tsx', () => ({ confirm }));

test.for([
  { exists: false, agrees: false, replaces: [false] },
  { exists: true, agrees: false, replaces: [] },
  { exists: true, agrees: true, replaces: [true] },
])('a key is replaced only when the person agrees: %j', async ({ exists, agrees, replaces }) => {
  vi.resetAllMocks();
  velmora.publishKeystore.mockResolvedValue({ exists });
  confirm.mockResolvedValue(agrees);
  await generateKey('tide');
  await uploadKey('tide', { storePassword: 'secret' });
  expect(velmora.publishGenerateKey.mock.calls.map(([, replace]) => replace)).toEqual(replaces);
  expect(velmora.publishUploadKeystore.mock.calls.map(([, form]) => form.replace)).toEqual(replaces);
  expect(confirm).toHaveBeenCalledTimes(exists ? 2 : 0);
});
