import { beforeEach, describe, expect, it, vi } from 'vitest';
import { logoutActions } from '#/communication/cloud/api/logoutActions';
import { accountActions } from '#/core/account/accountSlice';
import { deviceActions } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/records';
import { createStoringPhone, type StoringPhone, startStore } from './testing/startStore';

let phone: StoringPhone;
beforeEach(() => {
  vi.useFakeTimers();
  phone = createStoringPhone();
});

/** The app stores changes after a second at the latest. */
const letAppStoreChanges = () => vi.advanceTimersByTimeAsync(3000);

// The login and the keys of devices are stored apart from everything else, in the phone's secure storage.
const storedSecrets = () => [...phone.secrets.values()].join();

describe('the phone forgets', () => {
  let app: Awaited<ReturnType<typeof startStore>>;
  beforeEach(async () => {
    app = await startStore(phone);
    await letAppStoreChanges();
  });

  it('the keys of a device that is removed', async () => {
    addLamp('kitchen-lamp', { aesKey: 'kitchen-key' });
    addLamp('sofa-lamp', { aesKey: 'sofa-key' });
    await letAppStoreChanges();
    expect(storedSecrets()).toContain('kitchen-key');

    app.store.dispatch(deviceActions.removeDevice({ localDeviceId: 'kitchen-lamp' }));
    await letAppStoreChanges();

    expect(storedSecrets()).not.toContain('kitchen-key');
    expect(storedSecrets()).toContain('sofa-key');
  });

  it('a login, even if the user logs out while the phone is still storing it', async () => {
    phone.writes = 0;
    const write = phone.holdNextWrite();
    logIn('the-account-token');
    await letAppStoreChanges();
    expect(phone.writes).toBeGreaterThan(0);

    logoutActions().forEach(app.store.dispatch);
    phone.hideApp(); // When the user leaves the app, it stores the latest changes at once.
    write.finish();
    await vi.advanceTimersByTimeAsync(0); // No time passes, so the app starts no more writes.

    expect(phone.secrets.size).toBe(0);
  });

  const addLamp = (id: string, keys: { aesKey: string }) =>
    app.store.dispatch(deviceActions.addDevice(createColourLamp(id, keys)));

  const logIn = (token: string) => app.store.dispatch(accountActions.setAccountToken(token));
});

it('damaged secrets don’t prevent the app from restoring everything else', async () => {
  const devices = { 'kitchen-lamp': { localDeviceId: 'kitchen-lamp', productId: 'any-lamp' } };
  phone.storeState({ devices });
  phone.secrets.set('tovra-device-keys', '{"kitchen-lamp":{"aesKey"'); // the beginning of a JSON object

  const { store } = await startStore(phone);

  expect(store.getState().devices).toEqual(devices);
});
