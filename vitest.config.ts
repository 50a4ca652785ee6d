import { defineConfig } from 'vitest/config';

const rooms = ['shared', 'common', 'desktop', 'main', 'worker', 'renderer', 'dev', 'scripts', 'tests'];

export default defineConfig({
  test: {
    include: rooms.map((room) => `${room}/**/*.test.{ts,tsx}`),
    globalSetup: 'tests/support/temporary-folder.ts',
    testTimeout: 60_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 10_000 } },
    // A warning that a test provokes on purpose belongs to the test, not into everybody's output.
    silent: 'passed-only',
  },
});
