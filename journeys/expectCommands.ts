import { setTimeout as sleep } from 'node:timers/promises';
import { expect } from 'vitest';
import type { SimulatedDevice } from '../simulated-home/devices/simulatedDevice.ts';

/** How long to wait for unexpected commands. This is longer than the app's debounce of quick taps. */
const WAIT_MS = 800;

/** Waits until the device has received exactly these commands in this order, since the start of the test. */
export async function expectCommands(device: SimulatedDevice, commands: object[]): Promise<void> {
  await expect
    .poll(() => getCommands(device), { message: `commands to ${device.name}` })
    .toMatchObject(commands);
}

/** The same, but also expects that the device receives no other commands soon after. */
export async function expectOnlyCommands(device: SimulatedDevice, commands: object[]): Promise<void> {
  await expectCommands(device, commands);
  await sleep(WAIT_MS);
  expect(getCommands(device), `commands to ${device.name}, ${WAIT_MS} ms later`).toMatchObject(commands);
}

/** Returns all commands that the device has received, without requests for information. */
export const getCommands = ({ journal }: SimulatedDevice) =>
  journal
    .list()
    // Phones look for lamps over UDP. An HTTP request contains a message, which has an entry of its own.
    .filter(({ via }) => via !== 'udp' && via !== 'http')
    .map(({ body }) => body as Record<string, unknown>)
    .filter((body) => !isQuestion(body));

/** Whether a message only asks for information, which the app may do at any time. */
function isQuestion({ type, action, ts: _, ...fields }: Record<string, unknown>): boolean {
  if (type === 'routine') return action === 'list' || action === 'count';
  if (type === 'request') return action === 'get' || Object.keys(fields).length === 0;
  return type === 'ping' || type === 'info';
}
