import type { Page } from 'playwright-core';
import type { Home } from '../../simulated-home/home.ts';
import type { DeviceRef } from '../../simulated-home/householdRecords.ts';
import type { Bench, Row } from './bench.ts';
import { countFrames } from './countFrames.ts';
import { openWholeApp } from './openWholeApp.ts';

const LAMPS = 60;
const TRIES = 5;
/** Until the start is over, with its search for devices and updates. */
const STARTING = 9_000;
/** So many frames after the press all lamps have told that they play. */
const FRAMES = 120;

/** How smoothly the app goes on drawing while a group of lamps begins to play and each of them reports it. */
export async function playEffect({ folder }: Pick<Bench, 'folder'>): Promise<Row[]> {
  const { page, close } = await openWholeApp(folder, { furnish: fillGroup });
  try {
    // Every tab has been open, so that hidden ones hear of the lamps as well.
    for (const tab of ['Devices', 'Rooms', 'Groups'])
      await page.getByRole('tab', { name: tab, exact: true }).click();
    await page.waitForTimeout(STARTING);
    await page.getByRole('button', { name: 'Hall', exact: true }).click();
    await page.getByRole('tab', { name: 'Effects' }).click();
    const longest: number[] = [];
    while (longest.length < TRIES)
      longest.push(await play(page, longest.length % 2 ? 'Daylight' : 'Cold White'));
    return [{ name: `longest as ${LAMPS} lamps play`, times: longest, unit: 'frames', limits: [3, 3] }];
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
  home.cloud.data.change(({ accounts }) => {
    accounts[0]!.settings.deviceGroups.push({ id: 'hall', name: 'Hall', type: 'group', devices });
  });
}

async function play(page: Page, effect: string): Promise<number> {
  const tile = page.getByRole('button', { name: effect, exact: true });
  const frames = await countFrames(page, FRAMES, () => tile.click());
  await page.waitForTimeout(500);
  return Math.max(...frames);
}
