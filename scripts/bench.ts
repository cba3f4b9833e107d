import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';
import { build, mergeConfig } from 'vite';
import { findChromium } from '../journeys/findChromium.ts';
import { startPhone } from '../phone/startPhone.ts';
import { appConfig } from '../vite.config.ts';
import { applianceControls } from './bench/applianceControls.ts';
import type { Bench, Row } from './bench/bench.ts';
import { bigHome } from './bench/bigHome.ts';
import { packets, sendToDevice } from './bench/encryptedLink.ts';
import { endurance } from './bench/endurance.ts';
import { firstScreen } from './bench/firstScreen.ts';
import { lampControls } from './bench/lampControls.ts';
import { musicSync } from './bench/musicSync.ts';
import { pageToDevice } from './bench/pageToDevice.ts';
import { playEffect } from './bench/playEffect.ts';
import { saveRoutine } from './bench/saveRoutine.ts';
import { slowPhone } from './bench/slowPhone.ts';

/** Every measurement; add yours here. `npm run bench bigHome musicSync` takes those two alone. */
const MEASUREMENTS: Record<string, (bench: Bench) => Promise<Row[]>> = {
  pageToDevice,
  sendToDevice,
  packets,
  firstScreen,
  bigHome,
  playEffect,
  lampControls,
  applianceControls,
  slowPhone,
  saveRoutine,
  musicSync,
  endurance,
};

const names = process.argv.length > 2 ? process.argv.slice(2) : Object.keys(MEASUREMENTS);
const unknown = names.filter((name) => !Object.hasOwn(MEASUREMENTS, name));
if (unknown.length > 0)
  throw new Error(
    `There is no ${unknown.join(', ')}; the bench has ${Object.keys(MEASUREMENTS).join(', ')}.`,
  );

function percentile(times: number[], share: number): number {
  return times.toSorted((a, b) => a - b)[Math.ceil(times.length * share) - 1] ?? Number.NaN;
}

const spread = (times: number[]) => [percentile(times, 0.5), percentile(times, 0.95)] as const;
const format = (value: number, unit: string) => `${value.toFixed(2)} ${unit}`.padStart(14);

/** What plain work takes on the machine whose limits these are. */
const USUAL_WORK = [28, 40] as const;

/** How often as long this machine takes now for the same, never less than once. */
function paceOf(work: number[]) {
  const [median, late] = spread(work);
  return [Math.max(1, median / USUAL_WORK[0]), Math.max(1, late / USUAL_WORK[1])] as const;
}

/** On a slower machine the app may take longer, but not use more memory or send more. */
function widen(limit: number, pace: number, unit: Row['unit']): number {
  if (unit === 'ms') return limit * pace;
  return unit === 'frames' ? Math.ceil(limit * pace) : limit;
}

function print({ name, times, limits, unit = 'ms' }: Row, pace: readonly number[]): boolean {
  const found = spread(times);
  const widened = limits?.map((limit, index) => widen(limit, pace[index]!, unit));
  const isTooSlow = widened?.some((limit, index) => found[index]! > limit) ?? false;
  const most = widened?.map((limit) => Number(limit.toFixed(1))).join(' and ');
  const verdict = isTooSlow ? `  more than the ${most} ${unit} it may take` : '';
  console.log(`${name.padEnd(28)}${found.map((value) => format(value, unit)).join('')}${verdict}`);
  return !isTooSlow;
}

const executablePath = findChromium();
if (!executablePath)
  throw new Error('The bench needs Chromium: install it, or name its program in the variable CHROMIUM.');

const folder = mkdtempSync(join(tmpdir(), 'bench-'));
const appFolder = join(folder, 'app');
await build(
  mergeConfig(appConfig, {
    configFile: false,
    logLevel: 'warn',
    root: fileURLToPath(new URL('./bench', import.meta.url)),
    build: { outDir: appFolder, emptyOutDir: true },
  }),
);
const phone = await startPhone({ folder: join(folder, 'phone'), address: '127.0.10.200', appFolder });
const browser = await chromium.launch({ executablePath });
try {
  const page = await browser.newPage();
  await page.goto(phone.url);
  const work = () => page.evaluate(() => window.benchPage.plainWork());
  console.log(`${''.padEnd(28)}${'median'.padStart(14)}${'95 %'.padStart(14)}`);
  let before = await work();
  for (const name of names) {
    console.log(`${name} …`); // some take a minute
    const rows = await MEASUREMENTS[name]!({ page, phone, browser, appFolder, folder });
    const after = await work();
    const plain = [...before, ...after];
    before = after;
    const pace = paceOf(plain);
    print({ name: '  (plain work meanwhile)', times: plain }, pace);
    for (const row of rows) if (!print(row, pace)) process.exitCode = 1;
  }
} catch (error) {
  console.error(error);
  process.exitCode = 1;
}
// Phone and browser end with it: whoever waited for them would wait for all that a measurement has left open.
rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
process.exit();
