import { defineConfig } from 'vitest/config';

const rooms = [
  'shared',
  'common',
  'desktop',
  'bridge',
  'main',
  'worker',
  'renderer',
  'dev',
  'scripts',
  'tests',
];

export default defineConfig({
  test: {
    include: rooms.map((room) => `${room}/**/*.test.{ts,tsx}`),
    testTimeout: 30_000,
    hookTimeout: 60_000,
    // A warning that a test provokes on purpose belongs to the test, not into everybody's output.
    silent: 'passed-only',
  },
});
