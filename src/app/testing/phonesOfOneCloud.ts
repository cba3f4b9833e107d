import { mkdtemp } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, vi } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Cloud } from '../../../simulated-home/cloud/cloud';
import { loseChannel } from '../../../simulated-home/cloud/loseChannel';
import { startTestHome, type TestHome } from '../../../simulated-home/testing/startTestHome';
import { room } from './newRecords';
import { type PhoneProxy, startProxy } from './startProxy';
import { startTestApp, type TestApp, type TestAppOptions } from './startTestApp';

/**
 * The simulated home of the current test. If a test file imports this module, each of its tests gets a new home, and
 * its phones are closed at the end.
 */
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
  proxy: PhoneProxy;
  rooms(): string[];
  devices(): DeviceRecord[];
  addRoom(name: string): void;
  /** Requests the home from the cloud. Resolves once the phone has accepted or refused the response. */
  readCloud(): Promise<void>;
  /**
   * Cuts the live channel without the phone noticing: nothing is sent or received on it any more, while requests still
   * work. Returns a function that lets the phone notice.
   */
  loseChannel(): () => void;
  /** Closes the app. Requests that are still in flight are lost. */
  shutDown(): Promise<void>;
  /** Opens the app again, with what this phone has stored. */
  reopen(): Promise<Phone>;
}

export async function startPhone(phoneFolder?: string, times?: TestAppOptions['times']): Promise<Phone> {
  const phone = await startWithoutChannel(phoneFolder, times);
  await eventually(() => expect(phone.socket.connected).toBe(true));
  return phone;
}

/** Starts a phone without waiting for its live channel. */
async function startWithoutChannel(phoneFolder?: string, times?: TestAppOptions['times']): Promise<Phone> {
  const proxy = await startProxy(cloud.url);
  ending.push(() => proxy.close());
  const ownFolder = phoneFolder ?? (await mkdtemp(join(folder, 'phone-')));
  const app = await startTestApp({
    cloudUrl: proxy.url,
    homeUrl: home.controlUrl,
    folder: ownFolder,
    times: { uploadRest: 100, ...times },
  });
  ending.push(() => app.close());
  return {
    ...app,
    proxy,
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
      return channel ? loseChannel(channel) : () => {}; // the cloud has already closed it
    },
    async shutDown() {
      await app.close();
      proxy.close();
    },
    reopen: () => startPhone(ownFolder, times),
  };
}

/** Starts a phone and logs in to the demo account. Resolves once the phone is notified of other phones' changes. */
export async function startAndLogIn(phoneFolder?: string, times?: TestAppOptions['times']): Promise<Phone> {
  const phone = await startPhone(phoneFolder, times);
  await phone.logIn(cloud.demoAccount);
  const { smoId } = phone.getProfile(phone.store.getState());
  const isRegistered = () => cloud.io.sockets.adapter.rooms.get(smoId as string)?.has(phone.socket.id!);
  await eventually(() => expect(isRegistered()).toBe(true));
  return phone;
}

/**
 * Starts a phone and logs in while the cloud refuses live channels, but not requests. Also returns a function that
 * allows channels again.
 */
export async function logInWithoutChannel(times?: TestAppOptions['times']): Promise<[Phone, () => void]> {
  const { opts } = cloud.io.engine;
  opts.allowRequest = (_request: unknown, answer: (problem: string, isWelcome: boolean) => void) =>
    answer('No channel from here', false);
  const phone = await startWithoutChannel(undefined, times);
  await phone.logIn(cloud.demoAccount);
  return [
    phone,
    () => {
      opts.allowRequest = undefined;
    },
  ];
}

export const shortTimeouts = { settling: 1500, uploadRest: 100 };

/** Starts two phones of the demo account. Resolves once both have read the home. */
export async function startTwoPhones(): Promise<[Phone, Phone]> {
  const phones: [Phone, Phone] = [
    await startAndLogIn(undefined, shortTimeouts),
    await startAndLogIn(undefined, shortTimeouts),
  ];
  for (const phone of phones) await untilCurrent(phone);
  return phones;
}

export const eventually = (look: () => void) => vi.waitFor(look);

/** Resolves once the phone has the cloud's current version of the home. */
export const untilCurrent = ({ untilRead }: Phone) => untilRead();

/** Waits until all changes have been synced, and nothing in flight can change a home any more. */
export const untilSettled = (phones: Iterable<Phone>) =>
  vi.waitFor(() => expect([...phones].map(({ isQuiet }) => isQuiet())).not.toContain(false), 60_000);

/** Waits a moment for something that should not happen. */
export const pause = () => new Promise((resolve) => setTimeout(resolve, 300));
