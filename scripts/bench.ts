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

const format = (value: number, unit: string) => `${value.toFixed(2)} ${unit}`.padStart(12);

function print({ name, times, limits, unit = 'ms' }: Row): boolean {
  const found = [percentile(times, 0.5), percentile(times, 0.95)];
  const isTooSlow = limits?.some((limit, index) => found[index]! > limit) ?? false;
  const verdict = isTooSlow ? `  more than the ${limits?.join(' and ')} ${unit} it may take` : '';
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
  console.log(`${''.padEnd(28)}${'median'.padStart(12)}${'95 %'.padStart(12)}`);
  for (const name of names)
    for (const row of await MEASUREMENTS[name]!({ page, phone, browser, appFolder, folder }))
      if (!print(row)) process.exitCode = 1;
} finally {
  await browser.close();
  await phone.close();
  rmSync(folder, { recursive: true });
}
