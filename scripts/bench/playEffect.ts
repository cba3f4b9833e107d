import type { Page } from 'playwright-core';
import type { Home } from '../../simulated-home/home.ts';
import type { DeviceRef } from '../../simulated-home/householdRecords.ts';
import type { Bench, Row } from './bench.ts';
import { countFrames } from './countFrames.ts';
import { openWholeApp } from './openWholeApp.ts';

const LAMPS = 60;
const TRIES = 5;
/** How long the app's start takes, with its search for devices and updates. */
const START_MS = 9_000;
/** How many frames are measured after an effect is started. In this time, all lamps report that they are playing. */
const FRAMES = 120;

/** Measures how smoothly the app renders while a group of lamps starts an effect, and each lamp reports it. */
export async function playEffect({ folder }: Pick<Bench, 'folder'>): Promise<Row[]> {
  const { page, close } = await openWholeApp(folder, { prepareHome: fillGroup });
  try {
    // Opens every tab once, so that hidden tabs are also updated when the lamps report.
    for (const tab of ['Devices', 'Rooms', 'Groups'])
      await page.getByRole('tab', { name: tab, exact: true }).click();
    await page.waitForTimeout(START_MS);
    await page.getByRole('button', { name: 'Hall', exact: true }).click();
    await page.getByRole('tab', { name: 'Effects' }).click();
    const longest: number[] = [];
    while (longest.length < TRIES)
      longest.push(await play(page, longest.length % 2 ? 'Daylight' : 'Cold White'));
    return [{ name: `longest frame, ${LAMPS} play`, values: longest, unit: 'frames', limits: [3, 3] }];
  } finally {
    await close();
  }
}

async function fillGroup(home: Home) {
  const devices: DeviceRef[] = [];
  while (devices.length < LAMPS) {
    const { record } = await home.addDevice({
      name: `Lamp ${devices.length + 1}`,
      productId: '@tovra.lighting.rgb-cw-ww.e27',
      hardwareRevision: '3',
      firmwareVersion: 'V1.1.1.310',
    });
    const { localDeviceId, cloudDeviceId, productId } = record;
    devices.push({ localDeviceId, cloudDeviceId, productId });
  }
  home.cloud.data.change(() => {
    home.cloud.storedAccount.settings.deviceGroups.push({ id: 'hall', name: 'Hall', type: 'group', devices });
  });
}

async function play(page: Page, effect: string): Promise<number> {
  const tile = page.getByRole('button', { name: effect, exact: true });
  const frames = await countFrames(page, FRAMES, () => tile.click());
  await page.waitForTimeout(500);
  return Math.max(...frames);
}
