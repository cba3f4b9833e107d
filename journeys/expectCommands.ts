import { setTimeout as sleep } from 'node:timers/promises';
import { expect } from 'vitest';
import type { SimulatedDevice } from '../simulated-home/devices/simulatedDevice.ts';

/** How long to wait for unexpected commands. This is longer than the app's debounce of quick taps. */
const WAIT_MS = 800;

/** Returns all messages except requests for information, which the app may send at any time. */
const getCommands = ({ journal }: SimulatedDevice) =>
  journal
    .list()
    .map(({ body }) => body as Record<string, unknown>)
    .filter((body) => {
      if (body?.type === 'routine') return body.action !== 'list' && body.action !== 'count';
      const { type, ts: _, action, ...fields } = body ?? {};
      return type === 'request' && action !== 'get' && Object.keys(fields).length > 0;
    });

/** Expects that the device has received exactly these commands in this order, since the start of the test. */
export async function expectCommands(device: SimulatedDevice, commands: object[]): Promise<void> {
  await expect
    .poll(() => getCommands(device), { message: `commands to ${device.name}` })
    .toMatchObject(commands);
  await sleep(WAIT_MS);
  expect(getCommands(device), `commands to ${device.name}, ${WAIT_MS} ms later`).toMatchObject(commands);
}
