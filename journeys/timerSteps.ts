import { expect } from 'vitest';
import type { SimulatedDevice } from '../simulated-home/devices/simulatedDevice.ts';
import type { Home } from '../simulated-home/home.ts';
import { addTask, chooseTime } from './scheduleForm.ts';
import type { OpenPhone } from './testedApp.ts';

const MINUTE = 60_000;

/** Creates a timer of one minute in the app, which shows the list of timers afterwards. */
export async function createTimer(phone: OpenPhone, { name, lamps }: { name: string; lamps: string[] }) {
  await phone.openTab('Automation Service');
  await phone.openTab('Routine');
  await phone.press('Add');
  await phone.press('Create timer');
  await phone.textbox().fill(name);
  await chooseTime(phone, /^Duration/, '00', '01');
  await addTask(phone, lamps);
  await phone.press('Save timer');
}

/** Stores a timer of one minute in the cloud, as if another phone had created it. */
export function storeTimer({ cloud, device }: Home, { name, lamps }: { name: string; lamps: string[] }) {
  const devices = lamps.map((lamp) => device(lamp).deviceId);
  const lampTask = { power: true, brightness: 50, sceneId: 0 };
  const tasks = [{ name: '', devices, rooms: [], groups: [], lampTask }];
  cloud.data.change(() => cloud.storedAccount.settings.timers.push({ id: 1, name, duration: MINUTE, tasks }));
}

/** Opens the list of timers, and waits until it shows the timer with this name. */
export async function goToTimer(phone: OpenPhone, name: string) {
  await phone.openTab('Automation Service');
  await phone.openTab('Timer');
  await phone.button(name).waitFor();
}

/** Waits until the first timer is running on the lamp, which stores it during this time. */
export async function expectRunning(lamp: SimulatedDevice) {
  await expect.poll(() => lamp.slots).toMatchObject([{ id: 1 }]); // the first timer has the id 1
}

export async function expectNotRunning(lamp: SimulatedDevice) {
  await expect.poll(() => lamp.slots).toEqual([]);
}

/** Restarts the app with a clock that `skipSeconds` can advance. */
export async function restartWithFakeClock({ page }: OpenPhone) {
  await page.clock.install();
  await page.reload();
}

/** Advances the clocks of the home and the phone. */
export async function skipSeconds(seconds: number, { home, phone }: { home: Home; phone: OpenPhone }) {
  home.clock.advance(seconds * 1000);
  await phone.page.clock.fastForward(seconds * 1000);
}
