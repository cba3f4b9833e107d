import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { startAppUnderTest } from '../../journeys/appUnderTest.ts';
import { logIn } from '../../journeys/logIn.ts';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice.ts';
import type { Home } from '../../simulated-home/home.ts';
import type { Bench, Row } from './bench.ts';
import { buildWholeApp } from './buildWholeApp.ts';
import { pressTime } from './pressTime.ts';

const LAMPS = 30;
const DAYS = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'];

/** From "Save routine" to the tabs: nobody waits for the lamps, however many there are. */
export async function saveRoutine({ folder }: Pick<Bench, 'folder'>): Promise<Row[]> {
  const appFolder = await buildWholeApp(folder);
  const app = await startAppUnderTest();
  try {
    const hall = await fillHall(app.home);
    const { page } = await app.openPhone({ phone: { appFolder } });
    await logIn(page, app.home.cloud.demoAccount);
    await page.getByRole('tab', { name: 'Automation Service' }).click();
    await page.getByRole('tab', { name: 'Routine' }).click();
    const one: number[] = [];
    const all: number[] = [];
    for (const day of DAYS) {
      one.push(await save(page, day, 'Kitchen lamp', [app.home.device('Kitchen lamp')]));
      all.push(await save(page, day, 'Hall', hall));
    }
    return [
      { name: 'routine of 1 lamp saved', times: one, limits: [600, 800] },
      { name: `routine of ${LAMPS} lamps saved`, times: all, limits: [600, 800] },
    ];
  } finally {
    await app.close();
  }
}

/** A room full of lamps. */
async function fillHall(home: Home): Promise<SimulatedDevice[]> {
  const lamps: SimulatedDevice[] = [];
  while (lamps.length < LAMPS)
    lamps.push(
      await home.addDevice({
        name: `Lamp ${lamps.length + 1}`,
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
  home.cloud.data.change(({ accounts }) => {
    accounts[0]!.settings.rooms.push({ id: 'hall', name: 'Hall', icon: '', type: 'room', devices });
  });
  return lamps;
}

async function save(page: Page, day: string, target: string, lamps: SimulatedDevice[]): Promise<number> {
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
  await sleep(1000); // the task slides away
  const time = await pressTime(
    page,
    '[role=button][aria-label="Save routine"]',
    'body:not(:has([aria-label="Save routine"]))',
  );
  while (lamps.some(({ slots }) => slots.length === before)) await sleep(100);
  await sleep(2000); // they tell of their slots
  return time;
}
