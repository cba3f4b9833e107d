import { performance } from 'node:perf_hooks';
import { expect } from 'vitest';
import { createWakeupRoutine } from '#/control/testing/schedules';
import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import { home, type Phone } from './phonesOfOneCloud';

/**
 * Returns how many milliseconds a task takes, without the time that the machine spends on other programs. Phones and
 * cloud run in this process, so what counts is the time in which it waits, and its processor time.
 */
export async function measure(task: () => Promise<void>): Promise<number> {
  const loop = performance.eventLoopUtilization();
  const processor = process.cpuUsage();
  await task();
  const { user, system } = process.cpuUsage(processor); // in microseconds
  return performance.eventLoopUtilization(loop).idle + (user + system) / 1000;
}

/** Resolves at the very moment when a phone shows a room. */
export const untilShown = ({ store, rooms }: Phone, room: string): Promise<void> =>
  new Promise((resolve) => {
    const unsubscribe = store.subscribe(() => {
      if (!rooms().includes(room)) return;
      unsubscribe();
      resolve();
    });
  });

/** Adds this many colour lamps to the home. Call this before phones start. */
export const addLampsToHome = (count: number): Promise<SimulatedDevice[]> =>
  Promise.all(
    Array.from({ length: count }, (_, index) =>
      home.addDevice({
        name: `Lamp ${index}`,
        productId: '@tovra.lighting.rgb-cw-ww.e27',
        hardwareRevision: '3',
        firmwareVersion: 'V1.1.1.310',
      }),
    ),
  );

/** Connects a phone to the lamps in its home. Resolves once it reaches all of them. */
export async function connectToLamps(phone: Phone, lamps: readonly SimulatedDevice[]): Promise<void> {
  phone.connectDevices();
  for (const { deviceId } of lamps)
    await expect.poll(() => phone.connectionOf(deviceId)?.status).toBe('connected');
  await phone.untilRead();
}

/** Creates a routine on a phone. Resolves once all its lamps have stored the routine. */
export async function createRoutineFor(lamps: readonly SimulatedDevice[], phone: Phone): Promise<void> {
  const routine = createWakeupRoutine(lamps.map(({ deviceId }) => deviceId));
  phone.store.dispatch(phone.routineActions.addRoutine(routine));
  phone.routineCommands.addRoutineToAllDevices(routine, []);
  for (const lamp of lamps) await expect.poll(() => lamp.slots).not.toEqual([]);
}
