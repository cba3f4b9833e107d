import { availableParallelism } from 'node:os';
import { playwright } from '@vitest/browser-playwright';
import type { Plugin } from 'vite';
import { defineConfig, mergeConfig } from 'vitest/config';
import { findChromium } from './journeys/findChromium.ts';
import { appConfig, fromRoot } from './vite.config.ts';

const chromium = findChromium();

/** What is meant so, and would hide what a developer should see. */
const EXPECTED_MESSAGES = [
  // Screens hand each other what is to be done with a choice.
  'Non-serializable values were found in the navigation state.',
  // Of each command that goes through the cloud.
  'RESPONSE ',
];

/** Nobody answers there, while a home may run at the addresses of the build. */
const settings = String(appConfig.define?.__BUILD_SETTINGS__).replaceAll('127.0.0.1', '127.0.30.2');

/**
 * A component test that mocks a module loads all packages anew, past the browser's cache. Two thirds of that would be
 * their source maps.
 */
const packagesWithoutMaps: Plugin = {
  name: 'packages-without-maps',
  transform: {
    order: 'post',
    filter: { id: /\/node_modules\// },
    handler: (code) => ({ code, map: { mappings: '' } }),
  },
};

/** Vitest looks for what a test mocks beside the test's address in the browser, in which a blank is "%20". */
const mocksInAnyFolder: Plugin = {
  name: 'mocks-in-any-folder',
  resolveId(id, importer) {
    const test = importer?.split(new URL('.', import.meta.url).pathname)[1];
    return test ? this.resolve(id, fromRoot(test)) : null;
  },
};

/**
 * `unit`: logic in Node, never with react-native. `components`: one component at a time in
 * a real Chromium. `journeys`: a person's way through the whole app, the phone and a home.
 */
export default mergeConfig(
  appConfig,
  defineConfig({
    plugins: [packagesWithoutMaps, mocksInAnyFolder],
    define: { __BUILD_SETTINGS__: settings },
    // Vitest names each test by its whole path, and Vite reads that as a pattern: in "tovra (1)" it finds none.
    optimizeDeps: { entries: ['src/**/*.test.tsx'] },
    test: {
      // Only for what hangs: the machine may be slow, and busy with something else.
      testTimeout: 3 * 60_000,
      hookTimeout: 2 * 60_000,
      // On a busy machine a browser needs minutes to load the first page. A project's own limit would not count.
      browser: { connectTimeout: 5 * 60_000 },
      expect: { poll: { timeout: 30_000 } },
      setupFiles: 'vitest.setup.ts',
      onConsoleLog: (text) => !EXPECTED_MESSAGES.some((message) => text.startsWith(message)),
      globalSetup: 'scripts/writeContent.ts',
      // Much of a test is waiting, so that two run well on a single core.
      maxWorkers: Math.min(Math.max(2, availableParallelism() - 1), 8),
      projects: [
        {
          extends: true,
          test: {
            name: 'unit',
            environment: 'node',
            include: ['{src,phone,simulated-home,scripts}/**/*.test.ts'],
          },
        },
        {
          extends: true,
          test: {
            name: 'components',
            include: ['src/**/*.test.tsx'],
            browser: {
              enabled: true,
              headless: true,
              screenshotFailures: false,
              provider: playwright({
                // Else a press on what never comes waits for the end of the test.
                actionTimeout: 30_000,
                // Phones begin to scroll sooner than desks.
                launchOptions: { executablePath: chromium ?? undefined, args: ['--touch-slop-distance=8'] },
              }),
              instances: [{ browser: 'chromium' }],
              viewport: { width: 390, height: 844 },
            },
          },
        },
        {
          extends: true,
          test: {
            name: 'journeys',
            environment: 'node',
            include: ['journeys/**/*.test.ts'],
            // Each has a browser of its own, and keeps more than one core busy.
            maxWorkers: Math.max(2, Math.min(Math.floor(availableParallelism() / 2), 4)),
            sequence: { groupOrder: 1 },
          },
        },
      ],
    },
  }),
);
