import { mkdtemp } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, vi } from 'vitest';
import type { Cloud } from '../../../simulated-home/cloud/cloud';
import type { Account } from '../../../simulated-home/cloud/cloudData';
import { loseChannel } from '../../../simulated-home/cloud/loseChannel';
import type { HomeOptions } from '../../../simulated-home/startHome';
import { createCaller, REGISTERED_PASSWORD } from '../../../simulated-home/testing/createCaller';
import { type SimulatedHome, startSimulatedHome } from '../../../simulated-home/testing/startSimulatedHome';
import { startProxy } from './startProxy';
import { startTestApp, type TestAppOptions } from './startTestApp';

/*
 * A simulated home, and phones on which the whole app runs except its screens, with real connections and files. So it takes
 * a moment until an app is closed or a phone is offline: use `await`.
 */

/** The home of the current test, and its cloud. Call `startHome` before each test, or once for a file. */
export let home: SimulatedHome;
export let cloud: Cloud;
const phones: { end(): Promise<void> }[] = [];

/** Starts a new home. Returns a function that closes it and all of its phones. */
export const startHome = () => startHomeIn({});

/** Starts a new home in another time zone, otherwise like `startHome`. */
export async function startHomeIn(
  timeZone: Pick<HomeOptions, 'timezone' | 'timeZoneName'>,
): Promise<() => Promise<void>> {
  home = await startSimulatedHome(timeZone);
  cloud = home.cloud;
  return async () => {
    for (const phone of phones.splice(0)) await phone.end();
    await home.close();
  };
}

/** Overrides how long a phone waits for devices and the cloud. */
type Times = TestAppOptions['times'];

/** Shorter pauses between the app's searches for devices, so that tests don't wait for them. */
const quickSearches = { returnCheck: 1000, call: 300, callAfterReturn: 300 };

/** Prevents the regular checks of links to devices, so that the app only reacts to what happens in a test. */
export const noLinkChecks = { linkCheck: 600_000 };

/** Times for tests that wait until everything in flight has arrived. In the app, that takes 15 seconds. */
export const shortTimeouts = { settling: 1500, slowRoutine: 500 };

/**
 * Everything that a test can do with a phone: what its user can see and change (`createHomeUser.ts`), the running app and its
 * connections to devices (`startTestApp.ts`), and the phone itself (below). After `reopenApp`, the phone has the functions of
 * the new run, so don't keep those of an earlier one.
 */
export type Phone = Awaited<ReturnType<typeof startLoggedOutPhone>>;

/** Starts a phone on which nobody is logged in. */
export async function startLoggedOutPhone(times?: Times) {
  const proxy = await startProxy(cloud.url);
  const folder = await mkdtemp(join(home.folder, 'phone-'));
  let connectsDevices = false;
  async function openApp() {
    const app = await startTestApp({
      cloudUrl: proxy.url,
      homeUrl: home.controlUrl,
      trusted: cloud.certificate,
      folder,
      times: { ...quickSearches, uploadRest: 100, ...times },
    });
    return {
      ...app,
      isOpen: true,
      /** Connects to the devices, as the providers around the screens do. */
      connectDevices() {
        connectsDevices = true;
        return app.connectDevices();
      },
      /** Closes the app. Requests that are still in flight are lost. */
      async closeApp(): Promise<void> {
        phone.isOpen = false;
        await app.closeApp();
      },
    };
  }
  const phone = {
    ...(await openApp()),
    /** For messages of failed tests. Phones are numbered in the order of their start. */
    name: `phone ${phones.length + 1}`,
    /** Opens the app again, with what the phone has stored. The app connects to the devices if it did so before. */
    async reopenApp(): Promise<void> {
      Object.assign(phone, await openApp());
      if (connectsDevices) phone.connectDevices();
    },

    /** Cuts the phone off from the cloud. It still reaches the devices at home. Resolves once the phone has noticed. */
    async goOffline(): Promise<void> {
      proxy.block();
      await vi.waitFor(() => expect(phone.socket.connected).toBe(false));
    },
    goOnline: proxy.open,

    /** Closes the live channel, on which phones are notified of changes. Requests still work. */
    closeChannel: () => void phone.socket.disconnect(),
    openChannel: () => void phone.socket.connect(),
    /** Resolves once the cloud notifies the phone of other phones' changes. */
    async untilRegistered(): Promise<void> {
      const { smoId } = phone.getState().account.user;
      const isRegistered = () => cloud.io.sockets.adapter.rooms.get(String(smoId))?.has(phone.socket.id!);
      await vi.waitFor(() => expect(isRegistered(), `whether ${phone.name} is registered`).toBe(true));
    },
    /** Cuts the live channel without the phone noticing. Requests still work. */
    loseChannelUnnoticed(): void {
      const channel = cloud.io.sockets.sockets.get(phone.socket.id!);
      if (channel) loseChannel(channel); // otherwise, the cloud has already closed it
    },
  };
  phones.push({
    async end() {
      if (phone.isOpen) await phone.closeApp();
      proxy.close();
    },
  });
  return phone;
}

/** Starts a phone with the demo account. Resolves once the phone is notified of other phones' changes. */
export async function startPhone(times?: Times): Promise<Phone> {
  const phone = await startLoggedOutPhone(times);
  await phone.logIn(cloud.demoAccount);
  await phone.untilRegistered();
  return phone;
}

/** Starts a phone with the demo account that also connects to the devices. */
export async function startPhoneWithDevices(times?: Times): Promise<Phone> {
  const phone = await startPhone(times);
  phone.connectDevices();
  return phone;
}

/** Starts two phones with the demo account. Resolves once both have read the home. */
export async function startTwoPhones(times?: Times): Promise<[Phone, Phone]> {
  const phones: [Phone, Phone] = [await startPhone(times), await startPhone(times)];
  for (const phone of phones) await phone.untilRead();
  return phones;
}

/** Creates another account, which has no home yet. Returns its credentials. */
export async function registerGuest(): Promise<{ email: string; password: string }> {
  const email = 'guest@tovra.example';
  await createCaller(cloud).register(email);
  return { email, password: REGISTERED_PASSWORD };
}

/** Returns what the cloud has stored for an account. For the demo account, use `cloud.storedAccount`. */
export const accountInCloud = (email: string): Account =>
  cloud.data.value.accounts.find((account) => account.email === email)!;

/** Returns the names of the rooms that the cloud has stored for an account. By default, for the demo account. */
export const roomsInCloud = (email = cloud.demoAccount.email): string[] =>
  accountInCloud(email).settings.rooms.map(({ name }) => name);

/** Waits until all changes have been synced, and nothing in flight can change a home any more. */
export const untilSynced = (...phones: Phone[]) =>
  vi.waitFor(() => {
    for (const { name, getUnsynced } of phones)
      expect(getUnsynced(), `what ${name} still has to sync`).toEqual([]);
  }, 60_000);
