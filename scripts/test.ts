import { existsSync, mkdtempSync, rmSync, statSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { findChromiums } from '../journeys/findChromium.ts';
import { killCommands, runCommand } from './runCommand.ts';
import { RESULTS_FILE, readTestResults } from './testResults.ts';

/*
 * Runs all checks and tests of the project, and prints in the last line how many have passed and failed.
 * `npm test -- src/control` runs only the tests in that folder.
 */

const paths = process.argv.slice(2);
const isFullRun = paths.length === 0;
const isJourney = (place: string) => place.includes('journeys');

/**
 * How long the tests may run without a new result before they are killed. This is longer than the timeout of a test
 * with its hooks, and longer than a browser may need to load the first page.
 */
const STALL_TIMEOUT_MS = 10 * 60_000;

const runTool = (name: string, ...args: string[]) => runCommand(join('node_modules', '.bin', name), args);

if (process.platform !== 'linux') {
  console.error('The tests need Linux. On Windows use WSL, on a Mac a Linux VM such as Lima.');
  process.exit(1);
}

/** The folder for temporary files of tests and browsers. It is also deleted if the tests are interrupted. */
const folder = mkdtempSync(join(tmpdir(), 'tovra-tests-'));
process.env.TMPDIR = folder;

/** If this browser doesn't start, no other browser is tried. */
const chosenBrowser = process.env.CHROMIUM;

/**
 * Sets CHROMIUM to the path of a working browser, and returns whether there is one. An installed browser may not start,
 * because it lacks libraries, or because its command only prints where to get the real one.
 */
async function findWorkingChromium(): Promise<boolean> {
  for (const found of chosenBrowser ? [chosenBrowser] : [...findChromiums(), null])
    try {
      // Playwright has no browser for some processors. `executablePath` then throws.
      const executablePath = found ?? chromium.executablePath();
      await (await chromium.launch({ executablePath })).close();
      process.env.CHROMIUM = executablePath;
      return true;
    } catch {}
  return false;
}

/**
 * Installs a browser if none starts, because component tests and journeys need a real one. Root on Debian gets the
 * system's package, everybody else gets Playwright's browser.
 */
async function provideChromium(): Promise<boolean> {
  if (await findWorkingChromium()) return true;
  if (chosenBrowser) return false;
  console.log('Installing Chromium …');
  const isRootOnDebian = existsSync('/etc/debian_version') && process.getuid?.() === 0;
  if (isRootOnDebian) {
    process.env.DEBIAN_FRONTEND = 'noninteractive';
    await runCommand('apt-get', ['update', '-qq']);
    // The second package makes the tests faster, but isn't required.
    for (const name of ['chromium', 'chromium-headless-shell'])
      await runCommand('apt-get', ['install', '-y', '-qq', '--no-install-recommends', name]);
    if (await findWorkingChromium()) return true;
  }
  // Ubuntu also has the file /etc/debian_version, but no package "chromium", so it gets Playwright's browser.
  await runTool('playwright', 'install', ...(isRootOnDebian ? ['--with-deps'] : []), 'chromium');
  return findWorkingChromium();
}

let passed = 0;
let failed = 0;

/** The failed tests. They are printed once more at the end, because thousands of lines may have followed them. */
const failures: string[] = [];

function check(succeeded: boolean) {
  if (succeeded) passed++;
  else failed++;
  return succeeded;
}

/**
 * Counts a requirement of the tests, such as a browser, as a passed or failed check. In a partial run, only failed ones
 * count.
 */
const countRequirement = (succeeded: boolean) => (isFullRun || !succeeded ? check(succeeded) : true);

/** The files with the results of the tests that are currently running. */
const currentResults = new Set<string>();

function countTests(resultsFile: string, succeeded: boolean) {
  const results = readTestResults(resultsFile);
  for (const file of results.unfinished) console.error(`Did not finish: ${file}`);
  const isIncomplete = results.unfinished.length > 0 || (!succeeded && results.failures.length === 0);
  passed += results.passed;
  failed += results.failures.length + (isIncomplete ? 1 : 0);
  failures.push(...results.failures);
}

/** @param workers How many test files run at the same time. By default, as many as in `vitest.config.ts`. */
async function runProjects(projects: string[], { workers }: { workers?: number } = {}) {
  const file = join(folder, `${projects.join('-')}.notes`);
  let lastResult = { size: 0, at: Date.now() };
  const isStuck = () => {
    const size = statSync(file, { throwIfNoEntry: false })?.size ?? 0;
    if (size !== lastResult.size) lastResult = { size, at: Date.now() };
    return Date.now() - lastResult.at > STALL_TIMEOUT_MS;
  };
  const reporters = ['default', './scripts/testResults.ts'].map((reporter) => `--reporter=${reporter}`);
  const args = ['run', ...paths, ...projects.flatMap((project) => ['--project', project]), ...reporters];
  const env = { [RESULTS_FILE]: file, ...(workers && { TEST_WORKERS: String(workers) }) };
  currentResults.add(file);
  const succeeded = await runCommand(join('node_modules', '.bin', 'vitest'), args, { env, isStuck });
  currentResults.delete(file);
  countTests(file, succeeded);
}

function finish() {
  try {
    // Retries, because a browser needs a moment to exit after its test was killed.
    rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
  } catch (error) {
    console.error(`The tests left files behind: ${error}`);
  }
  for (const failure of failures) console.error(`Failed: ${failure}`);
  console.log(`${passed} passed, ${failed} failed`);
}

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const)
  process.once(signal, () => {
    killCommands();
    for (const file of currentResults) countTests(file, false);
    if (currentResults.size === 0) check(false);
    process.once('exit', finish); // after Playwright has ended a browser that is being tried
    process.exit(1);
  });

if (isFullRun) {
  check(await runTool('tsc', '--noEmit'));
  check(await runTool('biome', 'check', '.'));
  check(await runTool('tsx', 'scripts/checkLayers.ts'));
}
const hasChromium = countRequirement(await provideChromium());
if (isFullRun && hasChromium) {
  // Unit tests mostly wait, and component tests mostly compute. With these numbers, all cores are busy until the end.
  const cores = Math.min(availableParallelism(), 8);
  await Promise.all([
    runProjects(['app', 'unit'], { workers: cores + 2 }),
    runProjects(['components'], { workers: Math.ceil(cores / 2) }),
  ]);
} else if (isFullRun || !paths.every(isJourney))
  await runProjects(['app', 'unit', ...(hasChromium ? ['components'] : [])]);
if (hasChromium && (isFullRun || paths.some(isJourney)))
  if (countRequirement(await runTool('vite', 'build', '--logLevel', 'warn'))) await runProjects(['journeys']);
// Printed near the end, where users will see it.
if (!hasChromium)
  console.error(
    'Could not start Chromium. On Debian and Ubuntu, "npx playwright install --with-deps chromium" installs it. To use another one, set CHROMIUM to its path.',
  );
finish();
process.exitCode = failed === 0 ? 0 : 1;
