import { setTimeout as sleep } from 'node:timers/promises';
import { expect } from 'vitest';
import type { SimulatedDevice } from '../simulated-home/devices/simulatedDevice.ts';

/** Longer than the app holds back a tap that another one may follow. */
const SILENCE = 800;

/** Messages that change something; the app asks for states and scripts whenever it likes. */
const ordersTo = ({ journal }: SimulatedDevice) =>
  journal
    .list()
    .map(({ body }) => body as Record<string, unknown>)
    .filter((body) => {
      if (body?.type === 'routine') return body.action !== 'list' && body.action !== 'count';
      const { type, ts: _, action, ...fields } = body ?? {};
      return type === 'request' && action !== 'get' && Object.keys(fields).length > 0;
    });

/** The device is told these things since the last look, in this order, and nothing else. */
export async function expectOrders(device: SimulatedDevice, orders: object[]): Promise<void> {
  await expect.poll(() => ordersTo(device).length).toBeGreaterThanOrEqual(orders.length);
  await sleep(SILENCE);
  expect(ordersTo(device)).toMatchObject(orders);
  device.journal.clear();
}
