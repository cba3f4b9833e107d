import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createStoringPhone, openStore, type StoringPhone, startStore } from './testing/startStore';

let phone: StoringPhone;
beforeEach(() => {
  vi.useFakeTimers();
  phone = createStoringPhone();
});

describe('a state that an older app has stored', () => {
  it('gets the initial values of new fields', async () => {
    phone.storeState({ app: { isAdmin: true } });

    const { store } = await startStore(phone);

    expect(store.getState().app).toMatchObject({ isAdmin: true, skipFWUpdate: true });
  });

  it('loses the parts that no longer exist', async () => {
    phone.storeState({ removedPart: { setting: 1 } });

    const { store } = await startStore(phone);

    expect(store.getState()).not.toHaveProperty('removedPart');
  });

  it('loses what a cloud at another address has sent, but keeps the user’s own data', async () => {
    const formerCloud = 'http://former-cloud/assets';
    phone.storeState({
      toldBy: formerCloud,
      app: {
        isAdmin: true,
        config: { version: '2', configBaseURL: formerCloud, themes: [] },
        termsOfUse: `[Help](${formerCloud}/help)`,
      },
      account: { terms: true },
    });

    const { store } = await startStore(phone);

    const { builtInAppConfig } = await import('#/core/appConfig/builtInAppConfig');
    const { app, account } = store.getState();
    expect(app).toMatchObject({ isAdmin: true, config: builtInAppConfig });
    expect(app.termsOfUse).toBeUndefined();
    expect(account.terms).toBe(true);
  });
});

describe('a damaged state', () => {
  it('is replaced by the initial one', async () => {
    phone.storeText('{"devices":{"kitchen-lamp"');

    const { store } = await startStore(phone);

    expect(store.getState().devices).toEqual({});
  });

  it('loses only the parts that have another type than expected', async () => {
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
    expect(store.getState().devices).toEqual({
      'sofa-lamp': { localDeviceId: 'sofa-lamp', productId: '', firmwareVersion: '3' },
    });
  });
});

describe('if the phone is busy when the app starts', () => {
  const storedState = {
    account: { terms: true },
    devices: { 'kitchen-lamp': { localDeviceId: 'kitchen-lamp' } },
    wifi: { ssid: 'Old home', lastSavedSsid: 'Old home' },
  };
  let app: Awaited<ReturnType<typeof openStore>>;

  beforeEach(async () => {
    phone.storeState(storedState);
    phone.secrets.set('tovra-account-token', 'the-account-token');
    phone.readError = new Error('The phone is busy');
    app = await openStore(phone);
    await vi.advanceTimersByTimeAsync(6000);
  });

  it('the stored state is not overwritten, even if something changes', async () => {
    app.store.dispatch(app.wifiActions.setWifiSsid('New home'));
    await vi.advanceTimersByTimeAsync(6000);

    expect(app.store.getState().devices).toEqual({});
    expect(phone.getStoredState()).toEqual(storedState);
  });

  it('the state is restored as soon as it can be read', async () => {
    phone.readError = undefined;
    await vi.advanceTimersByTimeAsync(1000);

    const { account, devices } = app.store.getState();
    expect(account).toMatchObject({ terms: true, accountToken: 'the-account-token' });
    expect(devices).toEqual({ 'kitchen-lamp': { localDeviceId: 'kitchen-lamp', productId: '' } });
  });

  it('what has changed in the meantime is kept', async () => {
    app.store.dispatch(app.wifiActions.setWifiSsid('New home'));

    phone.readError = undefined;
    await vi.advanceTimersByTimeAsync(1000);

    expect(app.store.getState().wifi).toEqual({ ssid: 'New home', password: '' });
  });
});
