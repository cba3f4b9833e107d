/*
 * Each test fills the storage of a simulated phone, opens the store on it and compares the
 * resulting state with what was stored. The expected values follow from `restoreSlice`, which lays
 * stored fields over a slice's initial state and then lets a reader drop malformed records. In the
 * last group, reading fails at first, so its tests move the fake clock by hand to trigger further
 * attempts.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { builtInAppConfig } from '#/core/appConfig/builtInAppConfig';
import { wifiActions } from '#/devices/wifiSlice';
import { createStoringPhone, openStore, type StoringPhone, startStore } from './testing/startStore';

/* When the app starts, it restores the state that its last run has stored on the phone. */

let phone: StoringPhone;
beforeEach(() => {
  // Must come before a store is opened, because the retries of the last group run on this clock.
  vi.useFakeTimers();
  phone = createStoringPhone();
});

describe('if an older version of the app has stored the state', () => {
  it('new fields get their initial values', async () => {
    phone.storeState({ app: { isAdmin: true } }); // without the new field `skipFWUpdate`

    const { store } = await startStore(phone);

    expect(store.getState().app).toMatchObject({ isAdmin: true, skipFWUpdate: true });
  });

  it('parts that no longer exist are dropped', async () => {
    phone.storeState({ removedPart: { setting: 1 } });

    const { store } = await startStore(phone);

    expect(store.getState()).not.toHaveProperty('removedPart');
  });
});

it('if the app now uses another cloud, only the user’s own data is restored', async () => {
  const formerCloud = 'http://former-cloud/assets';
  phone.storeState({
    toldBy: formerCloud, // `config` and `termsOfUse` came from this cloud, so they are dropped
    account: { terms: true },
    app: {
      isAdmin: true,
      config: { version: '2', configBaseURL: formerCloud, themes: [] },
      termsOfUse: `[Help](${formerCloud}/help)`,
    },
  });

  const { store } = await startStore(phone);

  expect(store.getState()).toMatchObject({ account: { terms: true }, app: { isAdmin: true } });
  // `withoutCachedData` takes `config` and `termsOfUse` out of the app slice, so both have their
  // initial values here, while `isAdmin` passes through.
  expect(store.getState().app.config).toEqual(builtInAppConfig);
  expect(store.getState().app.termsOfUse).toBeUndefined();
});

describe('if the stored state is damaged', () => {
  it('the app starts with the initial one', async () => {
    // The JSON breaks off in the middle, so not even the lamp's ID can be used.
    phone.storeText('{"devices":{"kitchen-lamp"');

    const { store } = await startStore(phone);

    expect(store.getState().devices).toEqual({});
  });

  it('only values of a wrong type are dropped', async () => {
    const sofaLamp = { localDeviceId: 'sofa-lamp', productId: 'any-lamp', firmwareVersion: '3' };
    phone.storeState({
      automations: null,
      devices: { 'kitchen-lamp': 'not a record', 'sofa-lamp': { ...sofaLamp, name: { en: 'Sofa' } } },
      deviceGroups: { list: null },
      timers: [1],
      wifi: { ssid: 'Home', netState: null },
    });

    const { store } = await startStore(phone);

    // `deviceGroups.list` is null where the initial state has a list, so `hasTypeOf` rejects it
    // and `[]` stays.
    expect(store.getState()).toMatchObject({
      automations: {},
      deviceGroups: { list: [] },
      timers: {},
      wifi: { ssid: 'Home' },
    });
    // The initial state has no entry for either lamp, so both pass `hasTypeOf`, and `readDevice`
    // decides: it drops the kitchen lamp, which is a string, but takes only the malformed `name`
    // from the sofa lamp.
    expect(store.getState().devices).toEqual({ 'sofa-lamp': sofaLamp });
  });
});

describe('if the phone is too busy to read the stored state when the app starts', () => {
  const storedState = {
    account: { terms: true },
    devices: { 'kitchen-lamp': { localDeviceId: 'kitchen-lamp', productId: 'any-lamp' } },
    wifi: { ssid: 'Old home', lastSavedSsid: 'Old home' },
  };
  let app: Awaited<ReturnType<typeof openStore>>;

  /** The app tries to read the stored state once a second. */
  const letAppTryAgain = () => vi.advanceTimersByTimeAsync(1000);
  const letAppTrySeveralTimes = () => vi.advanceTimersByTimeAsync(6000);

  beforeEach(async () => {
    phone.storeState(storedState);
    phone.secrets.set('tovra-account-token', 'the-account-token');
    // Set before the store is opened, so that the very first attempt fails too.
    phone.readError = new Error('The phone is busy');
    app = await openStore(phone);
    await letAppTrySeveralTimes();
  });

  it('the stored state is not overwritten, even if something changes', async () => {
    app.store.dispatch(wifiActions.setWifiSsid('New home'));
    // Gives the app time to save. The state has no devices yet, so saving it would lose the
    // kitchen lamp.
    await letAppTrySeveralTimes();

    expect(app.store.getState().devices).toEqual({});
    expect(phone.getStoredState()).toEqual(storedState);
  });

  it('the state is restored as soon as the phone can read it', async () => {
    phone.readError = undefined;
    await letAppTryAgain();

    const { account, devices } = app.store.getState();
    expect(account).toMatchObject({ terms: true, accountToken: 'the-account-token' });
    expect(devices).toEqual(storedState.devices);
  });

  it('a part of the state that changes before the phone can read it is not restored', async () => {
    // One changed field holds back the whole slice. Otherwise, the new `ssid` "New home" would be
    // combined with the stored `lastSavedSsid` "Old home".
    app.store.dispatch(wifiActions.setWifiSsid('New home'));

    phone.readError = undefined;
    await letAppTryAgain();

    // The stored `lastSavedSsid` is missing.
    expect(app.store.getState().wifi).toEqual({ ssid: 'New home', password: '' });
  });
});
