import { mkdtemp } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, vi } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Cloud } from '../../../simulated-home/cloud/cloud';
import { loseChannel } from '../../../simulated-home/cloud/loseChannel';
import { startTestHome, type TestHome } from '../../../simulated-home/testing/startTestHome';
import { createRoad, type Road } from './createRoad';
import { room } from './newRecords';
import { startTestApp, type TestApp, type TestAppOptions } from './startTestApp';

/** A home for each test of the file that imports it, and phones that end with the test. */
export let home: TestHome;
export let cloud: Cloud;
export let folder: string;
const ending: (() => unknown)[] = [];

beforeEach(async () => {
  home = await startTestHome();
  ({ cloud, folder } = home);
});
afterEach(async () => {
  for (const end of ending.splice(0).reverse()) await end();
  await home.close();
});

export interface Phone extends TestApp {
  road: Road;
  rooms(): string[];
  devices(): DeviceRecord[];
  addRoom(name: string): void;
  /** Asks the cloud for the home, and has taken the answer or refused it. */
  readCloud(): Promise<void>;
  /**
   * Its live channel is dead from now on, and the phone doesn't notice: it neither hears the others nor is it
   * heard, while its requests work. Answers how to let it notice.
   */
  loseChannel(): () => void;
  /** Its user puts it away: the app ends, and nothing more of it reaches anybody. */
  putAway(): Promise<void>;
  /** Another app with the same memory. */
  openAgain(): Promise<Phone>;
}

export async function startPhone(phoneFolder?: string, times?: TestAppOptions['times']): Promise<Phone> {
  const phone = await startUnheard(phoneFolder, times);
  await eventually(() => expect(phone.socket.connected).toBe(true));
  return phone;
}

/** It may have no live channel yet. */
async function startUnheard(phoneFolder?: string, times?: TestAppOptions['times']): Promise<Phone> {
  const road = await createRoad(cloud.url);
  ending.push(() => road.close());
  const memory = phoneFolder ?? (await mkdtemp(join(folder, 'phone-')));
  const app = await startTestApp({
    cloudUrl: road.url,
    homeUrl: home.controlUrl,
    folder: memory,
    times: { uploadRest: 100, ...times },
  });
  ending.push(() => app.close());
  return {
    ...app,
    road,
    rooms: () => app.getRooms(app.store.getState()).map(({ name }) => name),
    devices: () => app.getDeviceList(app.store.getState()),
    addRoom: (name) => void app.store.dispatch(app.roomActions.addRoom(room(name))),
    async readCloud() {
      const read = app.cloudService.syncDataFromCloud;
      const isTaken = new Promise((resolve) => {
        app.cloudService.syncDataFromCloud = (token) => {
          app.cloudService.syncDataFromCloud = read;
          return read(token).finally(() => setTimeout(resolve));
        };
      });
      app.readHome();
      await isTaken;
    },
    loseChannel() {
      const channel = cloud.io.sockets.sockets.get(app.socket.id!);
      return channel ? loseChannel(channel) : () => {}; // the cloud has noticed before the phone
    },
    async putAway() {
      await app.close();
      road.close();
    },
    openAgain: () => startPhone(memory, times),
  };
}

/** The phone hears of everything that others of the demo account do from then on. */
export async function startAndLogIn(phoneFolder?: string, times?: TestAppOptions['times']): Promise<Phone> {
  const phone = await startPhone(phoneFolder, times);
  await phone.logIn(cloud.demoAccount);
  const { smoId } = phone.getProfile(phone.store.getState());
  const isHeard = () => cloud.io.sockets.adapter.rooms.get(smoId as string)?.has(phone.socket.id!);
  await eventually(() => expect(isHeard()).toBe(true));
  return phone;
}

/** The same where something on its way refuses the live channel, and nothing else. Answers how to end that, too. */
export async function logInWithoutChannel(times?: TestAppOptions['times']): Promise<[Phone, () => void]> {
  const { opts } = cloud.io.engine;
  opts.allowRequest = (_request: unknown, answer: (problem: string, isWelcome: boolean) => void) =>
    answer('No channel from here', false);
  const phone = await startUnheard(undefined, times);
  await phone.logIn(cloud.demoAccount);
  return [
    phone,
    () => {
      opts.allowRequest = undefined;
    },
  ];
}

export const hurried = { settling: 1500, uploadRest: 100 };

/** Two phones of the demo account that know the home. */
export async function startBoth(): Promise<[Phone, Phone]> {
  const phones: [Phone, Phone] = [
    await startAndLogIn(undefined, hurried),
    await startAndLogIn(undefined, hurried),
  ];
  for (const phone of phones) await untilCurrent(phone);
  return phones;
}

export const eventually = (look: () => void) => vi.waitFor(look);

/** The phone holds the home as it is. */
export const untilCurrent = ({ untilRead }: Phone) => untilRead();

/** Whatever was done has come to its end: nothing that is on its way can change a home any more. */
export const untilSettled = (phones: Iterable<Phone>) =>
  vi.waitFor(() => expect([...phones].map(({ isQuiet }) => isQuiet())).not.toContain(false), 60_000);

/** A moment for what should not happen. */
export const pause = () => new Promise((resolve) => setTimeout(resolve, 300));
