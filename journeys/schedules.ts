import { expect } from 'vitest';
import type { SimulatedDevice } from '../simulated-home/devices/simulatedDevice.ts';
import type { OpenPhone } from './testedApp.ts';

// Routines and timers consist of tasks, and have similar forms.

/** Creates the task that switches lamps on, as apps store it. */
export const createLampTask = (lamps: SimulatedDevice[]) => ({
  name: '',
  devices: lamps.map(({ deviceId }) => deviceId),
  rooms: [],
  groups: [],
  lampTask: { power: true, brightness: 50, sceneId: 0 },
});

/** Turns the two wheels of a time or duration to these texts, for example "06" and "30". */
export async function chooseTime(phone: OpenPhone, setting: RegExp, hours: string, minutes: string) {
  await phone.press(setting);
  for (const [name, text] of [
    [/^hours$/i, hours],
    [/^minutes$/i, minutes],
  ] as const) {
    const wheel = phone.slider(name);
    await wheel.getByText(text, { exact: true }).click();
    await expect.poll(() => wheel.getAttribute('aria-valuetext')).toBe(text);
  }
  await phone.press('Save');
}

/** Adds a task for these devices. `choose` sets what they do, if they shouldn't just be switched on. */
export async function addTask(phone: OpenPhone, devices: string[], choose?: () => Promise<void>) {
  await phone.press('Add new task');
  await phone.press(/^Devices/);
  for (const device of devices) await phone.checkbox(device).click();
  await phone.press('Select');
  await choose?.();
  await phone.press('Save task');
}
