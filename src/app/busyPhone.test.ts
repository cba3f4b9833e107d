/*
 * Checks that an app which can't read its stored state at first neither overwrites it nor loses
 * newer changes. Each test starts with a store that has failed to read several times, and clears
 * `readError` if the phone should recover.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createStoringPhone, openStore, type StoringPhone } from './testing/startStore';

const storedState = {
  account: { terms: true },
  devices: { 'kitchen-lamp': { localDeviceId: 'kitchen-lamp', productId: 'any-lamp' } },
  wifi: { ssid: 'Old home', lastSavedSsid: 'Old home' },
};
let phone: StoringPhone;
let app: Awaited<ReturnType<typeof openStore>>;

/** The app tries to read the stored state once a second. */
const letAppTryAgain = () => vi.advanceTimersByTimeAsync(1000);
const letAppTrySeveralTimes = () => vi.advanceTimersByTimeAsync(6000);

describe('if the phone is too busy to read the stored state when the app starts', () => {
  beforeEach(async () => {
    // Must come before the store opens, so that its repeated attempts use the fake clock.
    vi.useFakeTimers();
    phone = createStoringPhone();
    phone.storeState(storedState);
    // The token is kept apart from the stored state, so restoring the account has to combine both.
    phone.secrets.set('tovra-account-token', 'the-account-token');
    // Set before the store opens, so that even the first attempt fails.
    phone.readError = new Error('The phone is busy');
    app = await openStore(phone);
    await letAppTrySeveralTimes();
  });

  it('the stored state is not overwritten, even if something changes', async () => {
    app.store.dispatch(app.wifiActions.setWifiSsid('New home'));
    await letAppTrySeveralTimes();

    // The empty list shows that nothing has been restored yet.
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
    // Changes only one field of `wifi`, but the whole part then counts as changed.
    app.store.dispatch(app.wifiActions.setWifiSsid('New home'));

    phone.readError = undefined;
    await letAppTryAgain();

    // The stored `lastSavedSsid` is missing.
    expect(app.store.getState().wifi).toEqual({ ssid: 'New home', password: '' });
  });
});
