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

/** To run only some of these measurements, name them: `npm run bench bigHome musicSync`. */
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
    `Unknown measurement: ${unknown.join(', ')}. Choose from ${Object.keys(MEASUREMENTS).join(', ')}.`,
  );

function percentile(times: number[], share: number): number {
  return times.toSorted((a, b) => a - b)[Math.ceil(times.length * share) - 1] ?? Number.NaN;
}

const spread = (times: number[]) => [percentile(times, 0.5), percentile(times, 0.95)] as const;
const format = (value: number, unit: string) => `${value.toFixed(2)} ${unit}`.padStart(14);

/** The median and 95th percentile of `plainWork` on the machine for which the limits were set, in milliseconds. */
const REFERENCE_TIMES = [28, 40] as const;

/**
 * Returns how many times slower this machine currently is than the reference machine, for the median and the 95th
 * percentile. Both factors are at least 1.
 */
function getSlowdown(work: number[]) {
  const [median, percentile95] = spread(work);
  return [Math.max(1, median / REFERENCE_TIMES[0]), Math.max(1, percentile95 / REFERENCE_TIMES[1])] as const;
}

/** Raises limits for times and frames on a slower machine. Limits for memory and counts stay the same. */
function scaleLimit(limit: number, slowdown: number, unit: Row['unit']): number {
  if (unit === 'ms') return limit * slowdown;
  return unit === 'frames' ? Math.ceil(limit * slowdown) : limit;
}

function print({ name, values, limits, unit = 'ms' }: Row, slowdown: readonly number[]): boolean {
  const found = spread(values);
  const scaledLimits = limits?.map((limit, index) => scaleLimit(limit, slowdown[index]!, unit));
  const isTooSlow = scaledLimits?.some((limit, index) => found[index]! > limit) ?? false;
  const allowed = scaledLimits?.map((limit) => Number(limit.toFixed(1))).join(' and ');
  const verdict = isTooSlow ? `  over the limit of ${allowed} ${unit}` : '';
  console.log(`${name.padEnd(28)}${found.map((value) => format(value, unit)).join('')}${verdict}`);
  return !isTooSlow;
}

const executablePath = findChromium();
if (!executablePath)
  throw new Error('The benchmarks need Chromium. Install it, or set CHROMIUM to its path.');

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
    console.log(`${name} …`); // printed first, because some measurements take a minute
    const rows = await MEASUREMENTS[name]!({ page, phone, browser, appFolder, folder });
    const after = await work();
    const plain = [...before, ...after];
    before = after;
    const slowdown = getSlowdown(plain);
    print({ name: '  (reference work)', values: plain }, slowdown);
    for (const row of rows) if (!print(row, slowdown)) process.exitCode = 1;
  }
} catch (error) {
  console.error(error);
  process.exitCode = 1;
}
rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
// This also ends the phone and the browser. Closing them properly could hang if a measurement has left something open.
process.exit();
