import { availableParallelism } from 'node:os';
import type { Plugin } from 'vite';
import { defineConfig, mergeConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';
import { findHeadlessChromium, WITHOUT_OPTIMISATION } from './journeys/findChromium.ts';
import { browserCache, playwrightWithCache } from './scripts/browserCache.ts';
import { appConfig, fromRoot } from './vite.config.ts';

const chromium = findHeadlessChromium();

/** Console messages that are expected. They are hidden, because they would distract from important ones. */
const EXPECTED_MESSAGES = [
  // Screens pass callbacks to each other as parameters.
  'Non-serializable values were found in the navigation state.',
  // Logged for each command that is sent through the cloud.
  'RESPONSE ',
];

/**
 * The build settings, but with an address at which nothing responds, because a simulated home may be running at the
 * original address.
 */
const settings = String(appConfig.define?.__BUILD_SETTINGS__).replaceAll('127.0.0.1', '127.0.30.2');

/** Removes the source maps of packages, which would be two thirds of the data that the browser loads and caches. */
const packagesWithoutMaps: Plugin = {
  name: 'packages-without-maps',
  transform: {
    order: 'post',
    filter: { id: /\/node_modules\// },
    handler: (code) => ({ code, map: { mappings: '' } }),
  },
};

/**
 * Makes mocks work in folders with a space in their name. Vitest looks for mocked modules relative to the test's URL,
 * in which a space is "%20".
 */
const mocksInAnyFolder: Plugin = {
  name: 'mocks-in-any-folder',
  resolveId(id, importer) {
    const test = importer?.split(new URL('.', import.meta.url).pathname)[1];
    return test ? this.resolve(id, fromRoot(test)) : null;
  },
};

/** Component tests have no cloud, so its live channel stays closed. */
const closedChannel: Plugin = {
  name: 'closed-channel',
  enforce: 'pre',
  resolveId: (id) =>
    id.endsWith('/socket/socket') ? fromRoot('src/communication/testing/closedSocket.ts') : null,
};

/**
 * Starts a project's tests after those of all other projects. The setting `sequence` can't do this, because options such
 * as `--sequence.shuffle` replace it.
 */
const startLast: Plugin = {
  name: 'start-last',
  configureVitest({ project }) {
    project.config.sequence.groupOrder = 1;
  },
};

/**
 * Starts the tests in `src/app` first. Some of them take more than a minute, because they wait for whole phones and homes.
 * All other cores would be idle if such a test started last.
 */
class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files);
    const isLong = ({ moduleId }: TestSpecification) => moduleId.startsWith(fromRoot('src/app/'));
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))];
  }
}

const longestFirst: Plugin = {
  name: 'longest-first',
  configureVitest({ vitest }) {
    const { sequence } = vitest.config;
    if (!sequence.shuffle) sequence.sequencer = LongestFirst;
  },
};

/**
 * There are four projects:
 * - `unit`: logic in Node, without react-native.
 * - `app`: whole phones without their screens, in simulated homes.
 * - `components`: single components in a real Chromium.
 * - `journeys`: what a user does in the whole app, with a phone and a simulated home.
 */
export default mergeConfig(
  appConfig,
  defineConfig({
    plugins: [browserCache(), packagesWithoutMaps, mocksInAnyFolder, longestFirst],
    define: { __BUILD_SETTINGS__: settings },
    // Vitest itself passes only the absolute paths of the tests. Vite reads these as patterns, which match nothing in a
    // folder such as "tovra (1)".
    optimizeDeps: { entries: ['src/**/*.test.tsx'] },
    test: {
      // These limits are only for tests that hang. They are long, because the machine may be slow or busy.
      testTimeout: 3 * 60_000,
      hookTimeout: 2 * 60_000,
      // On a busy machine, a browser may need minutes to load the first page. Set this here, since Vitest ignores it
      // inside `projects`.
      browser: { connectTimeout: 5 * 60_000 },
      expect: { poll: { timeout: 30_000 } },
      setupFiles: ['vitest.setup.ts'],
      onConsoleLog: (text) => !EXPECTED_MESSAGES.some((message) => text.startsWith(message)),
      globalSetup: 'scripts/writeContent.ts',
      // Tests spend much of their time waiting, so two of them run well on a single core. `npm test` sets other numbers.
      maxWorkers: Number(process.env.TEST_WORKERS) || Math.min(Math.max(2, availableParallelism() - 1), 8),
      projects: [
        {
          extends: true,
          test: { name: 'app', include: ['src/app/**/*.test.ts'] },
        },
        {
          extends: true,
          test: {
            name: 'unit',
            include: ['{src,phone,simulated-home,scripts}/**/*.test.ts'],
            exclude: ['src/app/**'],
            // Starting a process and loading the packages would take longer than most of these tests.
            isolate: false,
            setupFiles: ['scripts/shareProcess.ts'],
          },
        },
        {
          extends: true,
          plugins: [closedChannel],
          test: {
            name: 'components',
            include: ['src/**/*.test.tsx'],
            browser: {
              enabled: true,
              headless: true,
              screenshotFailures: false,
              provider: playwrightWithCache({
                // Without this, a click on a missing element would wait until the test's timeout.
                actionTimeout: 30_000,
                // Phones start scrolling after a shorter distance than desktop browsers.
                launchOptions: {
                  executablePath: chromium ?? undefined,
                  args: ['--touch-slop-distance=8', WITHOUT_OPTIMISATION],
                },
              }),
              instances: [{ browser: 'chromium' }],
              viewport: { width: 390, height: 844 },
            },
          },
        },
        {
          extends: true,
          plugins: [startLast],
          test: {
            name: 'journeys',
            environment: 'node',
            include: ['journeys/**/*.test.ts'],
            // Each of these files has its own browser, and keeps more than one core busy.
            maxWorkers: Math.max(2, Math.min(Math.floor(availableParallelism() / 2), 4)),
          },
        },
      ],
    },
  }),
);
