import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { createStoringPhone, type StoringPhone, startStore } from './testing/startStore';

/* The phone stores the login and the keys of devices apart from everything else, in its secure storage. */

let phone: StoringPhone;
beforeEach(() => {
  vi.useFakeTimers();
  phone = createStoringPhone();
});

/** Waits for longer than the app waits between two writes, which is a second. */
const letAppWrite = () => vi.advanceTimersByTimeAsync(3000);

/** Lets no time pass, so that no other writes start. */
const completeStartedWrites = () => vi.advanceTimersByTimeAsync(0);

const getSecrets = () => [...phone.secrets.values()].join();

describe('the phone forgets', () => {
  let app: Awaited<ReturnType<typeof startStore>>;

  beforeEach(async () => {
    app = await startStore(phone);
    await letAppWrite();
    phone.writes = 0;
  });

  it('the keys of a device that is removed', async () => {
    app.store.dispatch(
      app.deviceActions.setDevices({
        'kitchen-lamp': createColourLamp('kitchen-lamp', { aesKey: 'kitchen-key' }),
        'sofa-lamp': createColourLamp('sofa-lamp', { aesKey: 'sofa-key' }),
      }),
    );
    await letAppWrite();
    expect(getSecrets()).toContain('kitchen-key');

    app.store.dispatch(app.deviceActions.removeDevice({ localDeviceId: 'kitchen-lamp' }));
    await letAppWrite();

    expect(getSecrets()).not.toContain('kitchen-key');
    expect(getSecrets()).toContain('sofa-key');
  });

  it('all secrets of a user who logs out', async () => {
    const lamp = createColourLamp('kitchen-lamp', { aesKey: 'kitchen-key' });
    app.store.dispatch(app.deviceActions.setDevices({ 'kitchen-lamp': lamp }));
    app.store.dispatch(app.accountActions.setAccountToken('the-account-token'));
    await letAppWrite();
    expect(getSecrets()).toMatch(/the-account-token.*kitchen-key/);

    app.store.dispatch(app.deviceActions.resetDeviceList());
    app.store.dispatch(app.accountActions.logout());
    await letAppWrite();

    expect(phone.secrets.size).toBe(0);
  });

  it('a login that is still being written when the user logs out', async () => {
    const loginWrite = phone.holdNextWrite();
    app.store.dispatch(app.accountActions.setAccountToken('the-account-token'));
    await letAppWrite();
    expect(phone.writes).toBeGreaterThan(0); // the app is writing the login

    app.store.dispatch(app.accountActions.logout());
    phone.hideApp(); // makes the app write the logout at once, before the login is stored
    loginWrite.finish();
    await completeStartedWrites();

    expect(phone.secrets.size).toBe(0);
  });
});

it('damaged secrets don’t prevent the app from restoring everything else', async () => {
  const devices = { 'kitchen-lamp': { localDeviceId: 'kitchen-lamp', productId: 'any-lamp' } };
  phone.storeState({ devices });
  phone.secrets.set('tovra-device-keys', '{"kitchen-lamp":{"aesKey"');

  const { store } = await startStore(phone);

  expect(store.getState().devices).toEqual(devices);
});
