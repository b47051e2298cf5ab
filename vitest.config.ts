import { defineConfig } from 'vitest/config';

// Record numbers and displayed times follow the phone's clock, so the tests fix its zone.
process.env.TZ = 'Asia/Shanghai';

export default defineConfig({
  test: {
    globalSetup: 'launcher/testing/test-build.ts',
    setupFiles: 'tests/setup.ts',
    testTimeout: 120_000,
    hookTimeout: 120_000,
  },
});
