import { expect, test, vi } from 'vitest';
import { generateKey } from './change-key.ts';

const { velmora, confirm } = vi.hoisted(() => ({
  velmora: { publishKeystore: vi.fn(), publishGenerateKey: vi.fn() },
  confirm: vi.fn(),
}));
vi.mock('../../common/bridge.ts', () => ({ velmora }));
vi.mock('../../common/modal/confirm.tsx', () => ({ confirm }));

test.for([
  { exists: false, agrees: false, calls: [['tide', false]] },
  { exists: true, agrees: false, calls: [] },
  { exists: true, agrees: true, calls: [['tide', true]] },
])('a key is replaced only when the person agrees: %j', async ({ exists, agrees, calls }) => {
  vi.resetAllMocks();
  velmora.publishKeystore.mockResolvedValue({ exists });
  confirm.mockResolvedValue(agrees);
  await generateKey('tide');
  expect(velmora.publishGenerateKey.mock.calls).toEqual(calls);
  expect(confirm).toHaveBeenCalledTimes(exists ? 1 : 0);
});
