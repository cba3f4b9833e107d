import { mkdtemp } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, vi } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Timer } from '#/devices/schedules/timersSlice';
import type { Cloud } from '../../../simulated-home/cloud/cloud';
import type { Account, SettingsDocument } from '../../../simulated-home/cloud/cloudData';
import { loseChannel } from '../../../simulated-home/cloud/loseChannel';
import { createCaller } from '../../../simulated-home/testing/createCaller';
import { type SimulatedHome, startSimulatedHome } from '../../../simulated-home/testing/startSimulatedHome';
import { findNamed } from './findNamed';
import { createAutomation, createRoom } from './newRecords';
import { startProxy } from './startProxy';
import { startTestApp, type TestApp, type TestAppOptions } from './startTestApp';

/*
 * Several phones of one account, with real connections, files and lamps. Use them for tests of these. If a test is only
 * about how phones merge and save their changes, use `virtualHome/virtualUsers.ts` instead: there, time is simulated, so
 * that days pass in a moment, and each run is the same.
 */

/**
 * The simulated home of the current test. If a test file imports this module, each of its tests gets a new home, and
 * its phones are closed at the end.
 */
export let home: SimulatedHome;
export let cloud: Cloud;
const ending: (() => unknown)[] = [];

beforeEach(async () => {
  home = await startSimulatedHome();
  cloud = home.cloud;
});
afterEach(async () => {
  for (const end of ending.splice(0).reverse()) await end();
  await home.close();
});

/** Overrides how long a phone waits for devices and the cloud. */
type Times = TestAppOptions['times'];

/** Times for tests that wait until everything in flight has arrived. In the app, that takes 15 seconds. */
export const shortTimeouts = { settling: 1500, uploadRest: 100, slowRoutine: 500 };

interface HeldResponse {
  /** Resolves once the cloud has handled the request. The phone hasn't received the response yet. */
  isHandled: Promise<void>;
  /** Lets the phone receive the response. */
  release(): void;
}

export interface Phone extends TestApp {
  /** The names of the rooms that the phone shows. */
  rooms(): string[];
  /** The names of the automations that the phone shows. */
  automations(): string[];
  /** The names of the effects that the phone shows. */
  effects(): string[];
  timers(): Timer[];
  devices(): DeviceRecord[];
  /** Returns a device by its name. Throws if the phone doesn't have it. */
  device(name: string): DeviceRecord;

  addRoom(name: string): void;
  renameRoom(name: string, newName: string): void;
  removeRoom(name: string): void;
  renameDevice(name: string, newName: string): void;
  /** Creates an automation that does nothing. Resolves once the cloud has saved it. */
  addAutomation(name: string): Promise<void>;

  /** Cuts the phone off from the cloud. It still reaches the devices at home. Resolves once the phone has noticed. */
  goOffline(): Promise<void>;
  goOnline(): void;

  /** Closes the live channel, on which phones are notified of changes. Requests still work. */
  closeChannel(): void;
  openChannel(): void;
  /** Cuts the live channel without the phone noticing. Requests still work. */
  loseChannelUnnoticed(): void;
  /** Lets the phone notice that its live channel was cut. Resolves once the phone has opened another one. */
  noticeLostChannel(): Promise<void>;

  /** Requests the home from the cloud. Resolves once the phone has accepted or refused the response. */
  readCloud(): Promise<void>;
  /** Holds back the response to the phone's next request for the home. */
  holdNextRead(): HeldResponse;
  /** Holds back the response to the phone's next upload of the home. */
  holdNextUpload(): HeldResponse;

  /** Closes the app. Requests that are still in flight are lost. */
  closeApp(): Promise<void>;
  /** Opens the app again, with what this phone has stored. */
  reopenApp(): Promise<Phone>;
}

/** Starts a phone with the demo account. Resolves once the phone is notified of other phones' changes. */
export async function startPhone(times?: Times): Promise<Phone> {
  const phone = await startLoggedOutPhone(times);
  await phone.logIn(cloud.demoAccount);
  const { smoId } = phone.getProfile(phone.store.getState());
  const isRegistered = () => cloud.io.sockets.adapter.rooms.get(smoId as string)?.has(phone.socket.id!);
  await vi.waitFor(() => expect(isRegistered()).toBe(true));
  return phone;
}

/**
 * Starts a phone whose user has changed the home before. So the cloud has times of changes. Until the first change, phones
 * trust the cloud's lists more, even if something is missing in them.
 */
export async function startPhoneInUse(): Promise<Phone> {
  const phone = await startPhone();
  phone.addRoom('Cellar');
  await expect.poll(phone.hasUnsavedChanges).toBe(false);
  return phone;
}

/** Starts two phones with the demo account. Resolves once both have read the home. */
export async function startTwoPhones(times?: Times): Promise<[Phone, Phone]> {
  const phones: [Phone, Phone] = [await startPhone(times), await startPhone(times)];
  for (const phone of phones) await phone.untilRead();
  return phones;
}

export async function startLoggedOutPhone(times?: Times, phoneFolder?: string): Promise<Phone> {
  const phone = await startWithoutChannel(times, phoneFolder);
  await vi.waitFor(() => expect(phone.socket.connected).toBe(true));
  return phone;
}

/** Starts a phone without waiting for its live channel, or for a login. */
export async function startWithoutChannel(times?: Times, phoneFolder?: string): Promise<Phone> {
  const proxy = await startProxy(cloud.url);
  ending.push(() => proxy.close());
  const ownFolder = phoneFolder ?? (await mkdtemp(join(home.folder, 'phone-')));
  const app = await startTestApp({
    cloudUrl: proxy.url,
    homeUrl: home.controlUrl,
    folder: ownFolder,
    times: { uploadRest: 100, ...times },
  });
  ending.push(() => app.close());
  const { store, roomActions, cloudService, socket } = app;
  const devices = () => app.getDeviceList(store.getState());
  const device = (name: string) => findNamed(devices(), name);
  const findRoom = (name: string) => findNamed(store.getState().rooms.list, name);
  let noticeLostChannel = () => {};
  return {
    ...app,
    rooms: () => app.getRooms(store.getState()).map(({ name }) => name),
    automations: () => Object.values(store.getState().automations).map(({ name }) => name),
    effects: () => store.getState().effects.list.map(({ label }) => label),
    timers: () => Object.values(store.getState().timers),
    devices,
    device,

    addRoom: (name) => void store.dispatch(roomActions.addRoom(createRoom(name))),
    renameRoom: (name, newName) =>
      void store.dispatch(roomActions.updateRoom({ ...findRoom(name), name: newName })),
    removeRoom: (name) => void store.dispatch(roomActions.removeRoom(findRoom(name).id)),
    renameDevice: (name, newName) => {
      const { localDeviceId } = device(name);
      store.dispatch(app.deviceActions.updateDevice({ localDeviceId, name: newName }));
    },
    addAutomation: (name) => app.saveAutomation(name, () => createAutomation(name)),

    async goOffline() {
      proxy.block();
      if (socket.connected)
        await new Promise<void>((resolve) => void socket.once('disconnect', () => resolve()));
    },
    goOnline: proxy.open,
    closeChannel: () => void socket.disconnect(),
    openChannel: () => void socket.connect(),
    loseChannelUnnoticed() {
      const channel = cloud.io.sockets.sockets.get(socket.id!);
      if (channel) noticeLostChannel = loseChannel(channel); // otherwise, the cloud has already closed it
    },
    async noticeLostChannel() {
      const isBack = new Promise<void>((resolve) => void socket.once('connect', () => resolve()));
      noticeLostChannel();
      await isBack;
    },

    async readCloud() {
      const read = cloudService.syncDataFromCloud;
      const isTaken = new Promise((resolve) => {
        cloudService.syncDataFromCloud = (token) => {
          cloudService.syncDataFromCloud = read;
          return read(token).finally(() => setTimeout(resolve));
        };
      });
      app.readHome();
      await isTaken;
    },
    holdNextRead() {
      const read = cloudService.syncDataFromCloud;
      const held = createHeldResponse();
      cloudService.syncDataFromCloud = async (...given) => {
        cloudService.syncDataFromCloud = read;
        return held.pass(await read(...given));
      };
      return held;
    },
    holdNextUpload() {
      const upload = cloudService.syncDataToCloud;
      const held = createHeldResponse();
      cloudService.syncDataToCloud = async (...given) => {
        cloudService.syncDataToCloud = upload;
        return held.pass(await upload(...given));
      };
      return held;
    },

    async closeApp() {
      await app.close();
      proxy.close();
    },
    reopenApp: () => startLoggedOutPhone(times, ownFolder),
  };
}

function createHeldResponse() {
  let noteHandled = () => {};
  let release = () => {};
  const isHandled = new Promise<void>((resolve) => {
    noteHandled = resolve;
  });
  const isReleased = new Promise<void>((resolve) => {
    release = resolve;
  });
  return {
    isHandled,
    release,
    /** Called with the cloud's response. Returns it once it has been released. */
    async pass<T>(response: T): Promise<T> {
      noteHandled();
      await isReleased;
      return response;
    },
  };
}

/** Creates another account, which has no home yet. Returns its credentials. */
export async function registerGuest(): Promise<{ email: string; password: string }> {
  const email = 'guest@tovra.example';
  await createCaller(cloud).register(email);
  return { email, password: 'long enough' };
}

/** Returns what the cloud has stored for an account. By default, for the demo account. */
export const accountInCloud = (email = cloud.demoAccount.email): Account =>
  cloud.data.value.accounts.find((account) => account.email === email)!;

export const settingsInCloud = (email?: string): SettingsDocument => accountInCloud(email).settings;

/** Returns the names of the rooms that the cloud has stored. */
export const roomsInCloud = (email?: string): string[] =>
  settingsInCloud(email).rooms.map(({ name }) => name);

/** Waits until all changes have been synced, and nothing in flight can change a home any more. */
export const untilSynced = (...phones: Phone[]) =>
  vi.waitFor(() => expect(phones.map(({ isQuiet }) => isQuiet())).not.toContain(false), 60_000);

/** Waits a moment for something that should not happen. */
export const pause = () => new Promise((resolve) => setTimeout(resolve, 300));

/**
 * Simulates that all phones have slept for half a minute: the clock jumps forward, and timers that were due in the
 * meantime run late. At the end of the test, the clock is set back.
 */
export function letPhonesSleepAndWakeUp(): void {
  const getTime = Date.now;
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => getTime() + 30_000);
  ending.push(() => clock.mockRestore());
}
