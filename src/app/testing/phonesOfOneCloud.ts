import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, vi } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import type { Cloud } from '../../../simulated-home/cloud/cloud';
import { startCloud } from '../../../simulated-home/cloud/startCloud';
import { createHousehold } from '../../../simulated-home/household';
import { createRoad, type Road } from './createRoad';
import { startTestApp, type TestApp } from './startTestApp';

/** A cloud for each test of the file that imports it, and phones that end with the test. */
export let cloud: Cloud;
export let folder: string;
const ending: (() => unknown)[] = [];

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'cloud-'));
  const household = createHousehold('127.0.21');
  cloud = await startCloud({ folder, host: '127.0.0.1', port: 0, household, now: Date.now, log: () => {} });
});
afterEach(async () => {
  for (const end of ending.splice(0).reverse()) await end();
  await cloud.close();
  await rm(folder, { recursive: true });
});

export interface Phone extends TestApp {
  road: Road;
  rooms(): string[];
  devices(): DeviceRecord[];
  addRoom(name: string): void;
}

export async function startPhone(phoneFolder?: string): Promise<Phone> {
  const road = await createRoad(cloud.url);
  ending.push(() => road.close());
  const app = await startTestApp({ cloudUrl: road.url, folder: phoneFolder });
  Object.assign(app.connectionTimes, { uploadRest: 100 });
  ending.push(() => app.close());
  await eventually(() => expect(app.socket.connected).toBe(true));
  return {
    ...app,
    road,
    rooms: () => app.getRooms(app.store.getState()).map(({ name }) => name),
    devices: () => app.getDeviceList(app.store.getState()),
    addRoom: (name) => void app.store.dispatch(app.roomActions.addRoom(room(name))),
  };
}

/** The phone hears of everything that others of the demo account do from then on. */
export async function startAndLogIn(phoneFolder?: string): Promise<Phone> {
  const phone = await startPhone(phoneFolder);
  await phone.logIn(cloud.demoAccount);
  const { smoId } = phone.getProfile(phone.store.getState());
  const isHeard = () => cloud.io.sockets.adapter.rooms.get(smoId!)?.has(phone.socket.id!);
  await eventually(() => expect(isHeard()).toBe(true));
  return phone;
}

const room = (name: string): Room => ({ id: name, name, icon: 'room_kitchen', type: 'room', devices: [] });

export const eventually = (look: () => void) => vi.waitFor(look);

/** A moment for what should not happen. */
export const pause = () => new Promise((resolve) => setTimeout(resolve, 300));
