import { expect } from 'vitest';
import type { SimulatedDevice } from '../simulated-home/devices/simulatedDevice.ts';
import type { Home } from '../simulated-home/home.ts';

const DAY = 86_400_000;

/** How the app writes these times for devices: the minute, the hour, the day, the month and the weekdays. */
const schedules = {
  // For clocks that show UTC, it lists the weekdays, because a routine may run on another day there.
  'every day at 1:30': 'C 30 1 * * 0,1,2,3,4,5,6',
  'every day at 6:30': 'C 30 6 * * *',
};

/** Waits until the device has stored a single routine, which runs at this time of the device's own clock. */
export async function expectRoutine(device: SimulatedDevice, time: keyof typeof schedules): Promise<void> {
  const readSchedules = () => device.slots.map(({ commands }) => commands.split(';')[0]);
  await expect.poll(readSchedules).toEqual([schedules[time]]);
}

/** Advances the home's clock until it is this time in Karachi, such as "06:30". */
export function advanceTo(time: string, { clock }: Home): void {
  const today = new Date(clock.now()).toISOString().slice(0, 10);
  const timeToday = Date.parse(`${today}T${time}+05:00`);
  const next = timeToday < clock.now() ? timeToday + DAY : timeToday;
  clock.advance(next - clock.now());
}
