import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice.ts';
import type { Home } from '../../simulated-home/home.ts';
import type { Bench, Row } from './bench.ts';
import { countFrames } from './countFrames.ts';
import { openWholeApp } from './openWholeApp.ts';
import { pressTime } from './pressTime.ts';

const LAMPS = 30;
const MANY_LAMPS = 60;
/** The number of measured frames. They take 5 seconds, in which all lamps report their stored routines. */
const FRAMES = 300;
const DAYS = ['Monday', 'Tuesday'];

/**
 * Measures the time from a press on "Save routine" until the tabs are back. The app doesn't wait for the lamps, so
 * their number must not matter. When the lamps report the new routine, the app must send these reports to the cloud
 * together, and keep rendering smoothly.
 */
export async function saveRoutine({ folder }: Pick<Bench, 'folder'>): Promise<Row[]> {
  let hall: SimulatedDevice[] = [];
  let house: SimulatedDevice[] = [];
  const { home, page, close } = await openWholeApp(folder, {
    async prepareHome(home) {
      hall = await fillGroup(home, 'Hall', LAMPS);
      house = await fillGroup(home, 'House', MANY_LAMPS);
    },
  });
  try {
    await page.getByRole('tab', { name: 'Automation Service' }).click();
    await page.getByRole('tab', { name: 'Routine' }).click();
    const one: number[] = [];
    const all: number[] = [];
    for (const day of DAYS) {
      one.push(await save(page, day, 'Kitchen lamp', [home.device('Kitchen lamp')]));
      all.push(await save(page, day, 'Hall', hall));
    }
    const uploads: number[] = [];
    const longest: number[] = [];
    const watch = async (press: () => Promise<number>) => {
      home.cloud.journal.clear();
      let time = 0;
      const frames = await countFrames(page, FRAMES, async () => {
        time = await press();
      });
      longest.push(Math.max(...frames));
      return time;
    };
    for (const day of DAYS) {
      await save(page, day, 'House', house, watch);
      uploads.push(home.cloud.journal.list('POST /settings').length);
    }
    return [
      { name: `uploads for ${MANY_LAMPS} lamps`, values: uploads, unit: '', limits: [3, 3] },
      { name: `longest frame, ${MANY_LAMPS} report`, values: longest, unit: 'frames', limits: [3, 3] },
      { name: 'routine of 1 lamp saved', values: one, limits: [600, 800] },
      { name: `routine of ${LAMPS} lamps saved`, values: all, limits: [600, 800] },
    ];
  } finally {
    await close();
  }
}

/** Creates new lamps and a group of them, so that all of them can be selected by the group's name. */
async function fillGroup(home: Home, name: string, count: number): Promise<SimulatedDevice[]> {
  const lamps: SimulatedDevice[] = [];
  while (lamps.length < count)
    lamps.push(
      await home.addDevice({
        name: `${name} ${lamps.length + 1}`,
        productId: '@tovra.lighting.rgb-cw-ww.e27',
        hardwareRevision: '3',
        firmwareVersion: 'V1.1.1.310',
      }),
    );
  const devices = lamps.map(({ record: { localDeviceId, cloudDeviceId, productId } }) => ({
    localDeviceId,
    cloudDeviceId,
    productId,
  }));
  home.cloud.data.change(() => {
    home.cloud.storedAccount.settings.deviceGroups.push({ id: name, name, type: 'group', devices });
  });
  return lamps;
}

async function save(
  page: Page,
  day: string,
  target: string,
  lamps: SimulatedDevice[],
  watch = (press: () => Promise<number>) => press(),
): Promise<number> {
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();
  const before = lamps[0]!.slots.length;
  await button('Add').click();
  await button('Create routine').click();
  await page.getByRole('textbox').last().fill(`${target} on ${day}`);
  await button(day).click();
  await button('Add new task').click();
  await button(/^Devices/).click();
  await page.getByRole('checkbox', { name: target, exact: true }).last().click();
  await button('Select').click();
  await button('Save task').click();
  await sleep(1000); // until the task's editor has closed
  const time = await watch(() =>
    pressTime(
      page,
      '[role=button][aria-label="Save routine"]',
      'body:not(:has([aria-label="Save routine"]))',
    ),
  );
  while (lamps.some(({ slots }) => slots.length === before)) await sleep(100);
  await sleep(2000); // until the lamps have reported their slots
  return time;
}
