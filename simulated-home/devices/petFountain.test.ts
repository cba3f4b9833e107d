import { afterEach, beforeEach, expect, it } from 'vitest';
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
  await request('POST', 'settings', { light: 1 });
  await request('POST', 'settings', { pump: 2 });

  expect(await request('GET', 'settings')).toEqual({ light: 1, pump: 2 });
});

it('a fountain reports its state separately from its settings', async () => {
  await request('POST', 'settings', { light: 1 });

  expect(await request('GET', 'state')).toMatchObject({ status: 'on' });
});

async function request(method: string, path: string, data?: object) {
  const response = await fetch(`http://${fountain.address}:3333/api/v1/device/${path}`, {
    method,
    headers: { Authorization: fountain.record.accessToken },
    body: JSON.stringify(data),
  });
  return response.json();
}
