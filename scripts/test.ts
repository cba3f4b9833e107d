import { spawnSync } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { findChromium } from './chromium.ts';

/** Runs every check and test of the project; the last line counts them. */

function run(command: string, args: string[], env: Record<string, string> = {}): boolean {
  const { status, error } = spawnSync(command, args, { stdio: 'inherit', env: { ...process.env, ...env } });
  if (error) console.error(`${command} could not be started: ${error.message}`);
  return status === 0;
}

const tool = (name: string, ...args: string[]) => run(join('node_modules', '.bin', name), args);

/** Component tests and journeys need a real browser; Debian has one as a package. */
function provideChromium(): boolean {
  if (findChromium()) return true;
  if (!existsSync('/etc/debian_version') || process.getuid?.() !== 0) {
    console.error('The tests need Chromium: install it, or name its program in the variable CHROMIUM.');
    return false;
  }
  console.log('Installing Chromium …');
  const quietly = { DEBIAN_FRONTEND: 'noninteractive' };
  run('apt-get', ['update', '-qq'], quietly);
  return run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium'], quietly);
}

interface Report {
  numPassedTests: number;
  numFailedTests: number;
  success: boolean;
}

/** A run that broke off before its first test counts as one failure. */
function readReport(file: string, succeeded: boolean): { passed: number; failed: number } {
  if (!existsSync(file)) return { passed: 0, failed: 1 };
  const report: Report = JSON.parse(readFileSync(file, 'utf8'));
  return { passed: report.numPassedTests, failed: report.numFailedTests || (succeeded ? 0 : 1) };
}

const folder = mkdtempSync(join(tmpdir(), 'tovra-tests-'));
let passed = 0;
let failed = 0;

function check(succeeded: boolean) {
  if (succeeded) passed++;
  else failed++;
  return succeeded;
}

function test(...projects: string[]) {
  const file = join(folder, `${projects.join('-')}.json`);
  const succeeded = tool(
    'vitest',
    'run',
    ...projects.flatMap((project) => ['--project', project]),
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${file}`,
  );
  const counts = readReport(file, succeeded);
  passed += counts.passed;
  failed += counts.failed;
}

check(tool('tsc', '--noEmit'));
check(tool('biome', 'check', '.'));
if (check(provideChromium())) {
  test('unit', 'components');
  if (check(tool('vite', 'build', '--logLevel', 'warn'))) test('journeys');
}
rmSync(folder, { recursive: true });

console.log(`${passed} passed, ${failed} failed`);
process.exitCode = failed === 0 ? 0 : 1;
