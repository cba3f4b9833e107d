import { existsSync, mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { findChromiums } from '../journeys/findChromium.ts';
import { endCommands, runCommand } from './runCommand.ts';
import { NOTES_FILE, readTestNotes } from './testNotes.ts';

/**
 * Runs every check and test of the project; the last line counts them. `npm test -- src/control` runs the tests there
 * alone.
 */

const places = process.argv.slice(2);
const isWhole = places.length === 0;
const isJourney = (place: string) => place.includes('journeys');

/** Longer than any test may take with its hooks, and than a browser may need to load the first page. */
const LONGEST_SILENCE = 10 * 60_000;

const tool = (name: string, ...args: string[]) => runCommand(join('node_modules', '.bin', name), args);

if (process.platform !== 'linux') {
  console.error("The tests want Linux: on Windows WSL is one, on a Mac a virtual one such as Lima's.");
  process.exit(1);
}

/** Tests and their browsers keep their files here, so that nothing stays behind when they break off. */
const folder = mkdtempSync(join(tmpdir(), 'tovra-tests-'));
process.env.TMPDIR = folder;

/** Whoever names a browser wants no other. */
const named = process.env.CHROMIUM;

/** A browser may lack libraries, or only say where to get it. All tests use the first one that starts. */
async function startsChromium(): Promise<boolean> {
  for (const found of named ? [named] : [...findChromiums(), null])
    try {
      // Playwright has none for some processors, and throws when it is asked there.
      const executablePath = found ?? chromium.executablePath();
      await (await chromium.launch({ executablePath })).close();
      process.env.CHROMIUM = executablePath;
      return true;
    } catch {}
  return false;
}

/**
 * Component tests and journeys need a real browser. Root on Debian gets it as a package, everybody
 * else the one that Playwright installs.
 */
async function provideChromium(): Promise<boolean> {
  if (await startsChromium()) return true;
  if (named) return false;
  console.log('Installing Chromium …');
  const isRootOnDebian = existsSync('/etc/debian_version') && process.getuid?.() === 0;
  if (isRootOnDebian) {
    process.env.DEBIAN_FRONTEND = 'noninteractive';
    await runCommand('apt-get', ['update', '-qq']);
    await runCommand('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium']);
    if (await startsChromium()) return true;
  }
  // Ubuntu looks like Debian, and has no such package.
  await tool('playwright', 'install', ...(isRootOnDebian ? ['--with-deps'] : []), 'chromium');
  return startsChromium();
}

let passed = 0;
let failed = 0;

function check(succeeded: boolean) {
  if (succeeded) passed++;
  else failed++;
  return succeeded;
}

/** What the tests need counts among all checks, and elsewhere only when it is missing. */
const provide = (succeeded: boolean) => (isWhole || !succeeded ? check(succeeded) : true);

/** Where the running tests are noted. */
let notes: string | undefined;

function countTests(notes: string, succeeded: boolean) {
  const results = readTestNotes(notes);
  for (const file of results.unfinished) console.error(`Did not come to an end: ${file}`);
  const brokeOff = results.unfinished.length > 0 || (!succeeded && results.failed === 0);
  passed += results.passed;
  failed += results.failed + (brokeOff ? 1 : 0);
}

async function test(...projects: string[]) {
  const file = join(folder, `${projects.join('-')}.notes`);
  let heard = { size: 0, at: Date.now() };
  const isStuck = () => {
    const size = statSync(file, { throwIfNoEntry: false })?.size ?? 0;
    if (size !== heard.size) heard = { size, at: Date.now() };
    return Date.now() - heard.at > LONGEST_SILENCE;
  };
  const reporters = ['default', './scripts/testNotes.ts'].map((reporter) => `--reporter=${reporter}`);
  const args = ['run', ...places, ...projects.flatMap((project) => ['--project', project]), ...reporters];
  const env = { [NOTES_FILE]: file };
  notes = file;
  const succeeded = await runCommand(join('node_modules', '.bin', 'vitest'), args, { env, isStuck });
  notes = undefined;
  countTests(file, succeeded);
}

function finish() {
  try {
    // A browser that has lost its test needs a moment to leave.
    rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
  } catch (error) {
    console.error(`Files of the tests are left behind: ${error}`);
  }
  console.log(`${passed} passed, ${failed} failed`);
}

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const)
  process.once(signal, () => {
    endCommands();
    if (notes) countTests(notes, false);
    else check(false);
    process.once('exit', finish); // after a browser that is just being tried
    process.exit(1);
  });

if (isWhole) {
  check(await tool('tsc', '--noEmit'));
  check(await tool('biome', 'check', '.'));
  check(await tool('tsx', 'scripts/checkLayers.ts'));
}
const hasChromium = provide(await provideChromium());
if (isWhole || !places.every(isJourney)) await test('unit', ...(hasChromium ? ['components'] : []));
if (hasChromium && (isWhole || places.some(isJourney)))
  if (provide(await tool('vite', 'build', '--logLevel', 'warn'))) await test('journeys');
// Last, where it is read.
if (!hasChromium)
  console.error(
    'The tests need a Chromium that starts: "npx playwright install --with-deps chromium" brings one to Debian and Ubuntu, and the variable CHROMIUM names another.',
  );
finish();
process.exitCode = failed === 0 ? 0 : 1;
