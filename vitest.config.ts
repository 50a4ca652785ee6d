import { defineConfig } from 'vitest/config';

const rooms = ['shared', 'common', 'desktop', 'main', 'worker', 'renderer', 'dev', 'scripts', 'tests'];

export default defineConfig({
  test: {
    include: rooms.map((room) => `${room}/**/*.test.{ts,tsx}`),
    globalSetup: 'tests/support/temporary-folder.ts',
    // The starters' frameworks would report every run to their makers.
    env: { NEXT_TELEMETRY_DISABLED: '1', EXPO_NO_TELEMETRY: '1' },
    testTimeout: 60_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 10_000 } },
    // A warning that a test provokes on purpose belongs to the test, not into everybody's output.
    silent: 'passed-only',
  },
});
