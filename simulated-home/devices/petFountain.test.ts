/*
 * Stores and reads a fountain's data through its REST paths. Each test gets a new home, to which a
 * fountain is added first, so no settings carry over.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { sendRequest } from '../testing/sendCommand.ts';
import { type SimulatedHome, startSimulatedHome } from '../testing/startSimulatedHome.ts';
import type { SimulatedDevice } from './simulatedDevice.ts';

// A pet fountain has a REST path for each kind of data.

let home: SimulatedHome;
let fountain: SimulatedDevice;
beforeEach(async () => {
  home = await startSimulatedHome();
  const facts = { productId: '@tovra.drinu', hardwareRevision: '3', firmwareVersion: 'V1.0.0.1' };
  fountain = await home.addDevice({ name: 'Fountain', ...facts });
});
afterEach(() => home.close());

it('a fountain keeps its other settings when one is stored', async () => {
  await sendRequest(fountain, 'POST /api/v1/device/settings', { light: 1 });
  await sendRequest(fountain, 'POST /api/v1/device/settings', { pump: 2 });

  // The second POST sent only the pump. If it replaced the record instead of merging into it, the
  // light would be missing here.
  const { body } = await sendRequest(fountain, 'GET /api/v1/device/settings');
  expect(body).toEqual({ light: 1, pump: 2 });
});

it('a fountain reports its state separately from its settings', async () => {
  await sendRequest(fountain, 'POST /api/v1/device/settings', { light: 1 });

  const { body } = await sendRequest(fountain, 'GET /api/v1/device/state');
  // The status comes from the state that a new fountain starts with, since the test stored only a
  // setting.
  expect(body).toMatchObject({ status: 'on' });
});
