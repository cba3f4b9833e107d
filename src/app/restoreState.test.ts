import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createStoringPhone, openStore, type StoringPhone, startStore } from './testing/startStore';

/* When the app starts, it restores the state that its last run has stored on the phone. */

let phone: StoringPhone;
beforeEach(() => {
  vi.useFakeTimers();
  phone = createStoringPhone();
});

describe('if an older version of the app has stored the state', () => {
  it('new fields get their initial values', async () => {
    phone.storeState({ app: { isAdmin: true } });

    const { store } = await startStore(phone);

    const newField = { skipFWUpdate: true };
    expect(store.getState().app).toMatchObject({ isAdmin: true, ...newField });
  });

  it('parts that no longer exist are dropped', async () => {
    phone.storeState({ removedPart: { setting: 1 } });

    const { store } = await startStore(phone);

    expect(store.getState()).not.toHaveProperty('removedPart');
  });

  it('what another cloud has sent is dropped, but the user’s own data is kept', async () => {
    const formerCloud = 'http://former-cloud/assets';
    const ownData = { app: { isAdmin: true }, account: { terms: true } };
    const sentByCloud = {
      config: { version: '2', configBaseURL: formerCloud, themes: [] },
      termsOfUse: `[Help](${formerCloud}/help)`,
    };
    phone.storeState({ toldBy: formerCloud, ...ownData, app: { ...ownData.app, ...sentByCloud } });

    const { store } = await startStore(phone);

    const { builtInAppConfig } = await import('#/core/appConfig/builtInAppConfig');
    expect(store.getState()).toMatchObject(ownData);
    expect(store.getState().app.config).toEqual(builtInAppConfig);
    expect(store.getState().app.termsOfUse).toBeUndefined();
  });
});

describe('if the stored state is damaged', () => {
  it('the app starts with the initial one', async () => {
    phone.storeText('{"devices":{"kitchen-lamp"');

    const { store } = await startStore(phone);

    expect(store.getState().devices).toEqual({});
  });

  it('only values of a wrong type are dropped', async () => {
    phone.storeState({
      automations: null,
      devices: {
        'kitchen-lamp': 'not a record',
        'sofa-lamp': { localDeviceId: 'sofa-lamp', firmwareVersion: 3 },
      },
      deviceGroups: { list: null },
      timers: [1],
      wifi: { ssid: 'Home', netState: null },
    });

    const { store } = await startStore(phone);

    expect(store.getState()).toMatchObject({
      automations: {},
      deviceGroups: { list: [] },
      timers: {},
      wifi: { ssid: 'Home' },
    });
    // A device always gets a text for its version, and one for its product.
    expect(store.getState().devices).toEqual({
      'sofa-lamp': { localDeviceId: 'sofa-lamp', productId: '', firmwareVersion: '3' },
    });
  });
});

describe('if the phone is busy when the app starts', () => {
  const storedState = {
    account: { terms: true },
    devices: { 'kitchen-lamp': { localDeviceId: 'kitchen-lamp', productId: 'any-lamp' } },
    wifi: { ssid: 'Old home', lastSavedSsid: 'Old home' },
  };
  let app: Awaited<ReturnType<typeof openStore>>;

  /** The app tries to read the stored state once a second. */
  const letAppTryAgain = (times = 1) => vi.advanceTimersByTimeAsync(1000 * times);

  beforeEach(async () => {
    phone.storeState(storedState);
    phone.secrets.set('tovra-account-token', 'the-account-token');
    phone.readError = new Error('The phone is busy');
    app = await openStore(phone);
    await letAppTryAgain(6);
  });

  it('the stored state is not overwritten, even if something changes', async () => {
    app.store.dispatch(app.wifiActions.setWifiSsid('New home'));
    await letAppTryAgain(6);

    expect(app.store.getState().devices).toEqual({});
    expect(phone.getStoredState()).toEqual(storedState);
  });

  it('the state is restored as soon as it can be read', async () => {
    phone.readError = undefined;
    await letAppTryAgain();

    const { account, devices } = app.store.getState();
    expect(account).toMatchObject({ terms: true, accountToken: 'the-account-token' });
    expect(devices).toEqual(storedState.devices);
  });

  it('a part of the state that has changed in the meantime is not restored', async () => {
    app.store.dispatch(app.wifiActions.setWifiSsid('New home'));

    phone.readError = undefined;
    await letAppTryAgain();

    expect(app.store.getState().wifi).toEqual({ ssid: 'New home', password: '' });
  });
});
