/*
 * Runs the deletion saga and real registrations against a simulated cloud, and compares the
 * requests it received, in order, with the devices left in the store. Every test starts with a
 * logged-in user and a registered lamp. Time is simulated, so a test decides whether a retry comes
 * before, during or after a registration. Pending deletions live in a module-level map that
 * outlasts the store, so each test has to let them end.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import * as environment from '#/core/environment';
import { type FakeResponse, fakeCloud } from '#/core/requests/testing/fakeCloud';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { createDeferred } from '#/core/testing/createDeferred';
import { type DeviceRecord, deviceActions, devicesSlice, removeDeviceSignal } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/records';
import { registerDevice } from '../registerDevice';
import { settingsSyncSlice } from '../sync/settingsSyncSlice';
import { homeSync } from '../sync/sharedLists';
import { deleteDeviceSagas } from './deleteDeviceSagas';

/*
 * A device that the user removes is deleted from the app and the cloud. If the cloud is down, the app tries again after
 * ten seconds, and then with growing pauses.
 *
 * A setup registers a device with the cloud, always under the same id. So if the user removes a lamp and sets it up
 * again at once, a late deletion would delete the new registration.
 */

const logWarning = vi.hoisted(() => vi.fn());
// Vitest moves this call above the imports, so the factory can only use a variable that
// `vi.hoisted` has created even earlier.
vi.mock('#/core/logging/log', () => ({ logS: () => {}, warnS: logWarning }));
vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));
vi.spyOn(environment, 'getApiEndpoint').mockResolvedValue('http://cloud');

const newLamp = createColourLamp('lamp', { accessToken: 'first-token', onboardingComplete: true });
/**
 * Only a device with a cloud id causes a request: `deleteInCloud` returns at once without one.
 */
const lamp = { ...newLamp, cloudDeviceId: 'cloud-lamp' };

const deletion = { method: 'DELETE', url: 'http://cloud/device/cloud-lamp' };
/**
 * The token shows which setup a registration belongs to, since the lamp's cloud id is the same
 * each time.
 */
const registrationWith = (token: string) => ({
  method: 'POST',
  url: 'http://cloud/device',
  body: expect.stringContaining(`"accessToken":"${token}"`),
});

/**
 * Answers registrations too, and the lamp in the store then gets this id.
 */
const SUCCESS: FakeResponse = { body: { id: 'cloud-lamp' } };
/**
 * Only failures without an answer or with a status of 500 or more are retried, so a 404 would end
 * the attempts.
 */
const UNAVAILABLE: FakeResponse = { status: 503 };

/** The app reads the changes of other phones before it sends a deletion again. */
const readOtherPhones = vi.spyOn(homeSync, 'untilRead');

beforeEach(() => {
  vi.useFakeTimers();
  logWarning.mockClear();
  // The reset discards the implementation of an earlier test, which would otherwise put the lamp
  // back into the store.
  readOtherPhones.mockReset().mockResolvedValue();
  fakeCloud.reset();
  fakeCloud.respond.mockResolvedValue(SUCCESS);
  createTestStore([accountSlice, devicesSlice, settingsSyncSlice]).runSaga(deleteDeviceSagas);
  dispatch(accountActions.setAccountToken('account-token'));
  dispatch(deviceActions.addDevice(lamp));
});
afterEach(async () => {
  dispatch(accountActions.logout()); // ends all retries
  // A retry loop notices the logout only after its pause, so the timers must run out before the
  // real clock returns. This also removes the deletion from the map.
  await vi.runAllTimersAsync();
  vi.useRealTimers();
});

/** Adds the lamp to the app, and registers it with the cloud. Each setup gives the lamp a new token. */
function setUpLamp(accessToken: string, fields: Partial<DeviceRecord> = {}): void {
  const device = { ...newLamp, accessToken, ...fields };
  dispatch(deviceActions.addDevice(device));
  // Not awaited, because the registration may be waiting for a deletion that ends only when the
  // test moves the clock.
  void registerDevice(device, 'reason for the log');
}

describe('a lamp that the user removes', () => {
  it('is deleted from the app and the cloud', async () => {
    dispatch(removeDeviceSignal(lamp));
    await vi.advanceTimersByTimeAsync(1_000);

    expect(getState().devices).toEqual({});
    expect(fakeCloud.requests).toMatchObject([deletion]);
  });

  it('causes no request if the cloud doesn’t know it', async () => {
    // Replaces the registered lamp that the setup has added.
    dispatch(deviceActions.setDevices({ lamp: newLamp }));

    dispatch(removeDeviceSignal(newLamp));
    await vi.advanceTimersByTimeAsync(1_000);

    expect(getState().devices).toEqual({});
    expect(fakeCloud.requests).toEqual([]);
  });
});

describe('a lamp that the user removes while the cloud is down', () => {
  beforeEach(async () => {
    fakeCloud.respond.mockResolvedValue(UNAVAILABLE);
    dispatch(removeDeviceSignal(lamp));
    await vi.advanceTimersByTimeAsync(1_000);
    expect(fakeCloud.requests).toMatchObject([deletion]);
  });

  it('is deleted from the app at once', () => {
    expect(getState().devices).toEqual({});
  });

  it('is deleted from the cloud later, because the app tries again and again', async () => {
    // One second has passed already, so this reaches the ten seconds after which the second
    // attempt is due.
    await vi.advanceTimersByTimeAsync(9_000);
    expect(fakeCloud.requests).toMatchObject([deletion, deletion]);

    fakeCloud.respond.mockResolvedValue(SUCCESS);
    await vi.advanceTimersByTimeAsync(60_000); // enough for a third attempt, and for a fourth, which must not follow
    expect(fakeCloud.requests).toMatchObject([deletion, deletion, deletion]);
  });

  it.each([
    ['sets it up again', lamp],
    ['has only begun to set it up again', newLamp],
  ])('stays in the cloud if another phone %s before the next attempt', async (_, lampOfOtherPhone) => {
    // The retry loop waits for this right before it checks whether the deletion is still wanted,
    // so the lamp appears at the last moment that can stop the request. Either a finished setup or
    // a cloud id is enough.
    readOtherPhones.mockImplementation(async () => {
      dispatch(deviceActions.setDevices({ lamp: lampOfOtherPhone }));
    });
    fakeCloud.respond.mockResolvedValue(SUCCESS);
    await vi.advanceTimersByTimeAsync(60_000);

    expect(getState().devices).toEqual({ lamp: lampOfOtherPhone });
    expect(fakeCloud.requests).toHaveLength(1); // the failed deletion
  });

  it('stays in the cloud if it is set up again before the next attempt', async () => {
    fakeCloud.respond.mockResolvedValue(SUCCESS);
    setUpLamp('second-token');
    await vi.advanceTimersByTimeAsync(60_000);

    expect(fakeCloud.requests).toMatchObject([deletion, registrationWith('second-token')]);
    expect(getState().devices.lamp).toMatchObject({ cloudDeviceId: 'cloud-lamp' });
  });

  describe('stays in the cloud if the next attempt comes during its new registration', () => {
    /** The cloud responds to the registration only after the next attempt to delete the lamp. */
    async function registerSlowly(accessToken: string): Promise<void> {
      const { promise: response, resolve: respond } = createDeferred<FakeResponse>();
      fakeCloud.respond.mockReturnValue(response);
      // Without a finished setup or a cloud id, the lamp doesn't count as set up again. Only the
      // pause that the registration puts on the deletion holds the retry back.
      setUpLamp(accessToken, { onboardingComplete: false }); // the user has yet to finish the setup
      // The retry falls due within this time, finds the deletion paused and goes back to sleep.
      await vi.advanceTimersByTimeAsync(20_000);
      // The lamp now gets its cloud id, so the next attempt finds it set up again and gives up.
      respond(SUCCESS);
      await vi.advanceTimersByTimeAsync(40_000);
    }

    it('after one removal', async () => {
      await registerSlowly('second-token');

      expect(fakeCloud.requests).toMatchObject([deletion, registrationWith('second-token')]);
    });

    it('after two removals, of which the cloud has carried out the second', async () => {
      fakeCloud.respond.mockResolvedValue(SUCCESS);
      setUpLamp('second-token');
      await vi.advanceTimersByTimeAsync(1_000);
      // This deletion takes the first one's place in the map, and leaves the map when it succeeds.
      // The first loop is still asleep, and the next registration can't pause it. It stops because
      // the map no longer contains its deletion.
      dispatch(removeDeviceSignal(lamp));
      await vi.advanceTimersByTimeAsync(1_000);
      const requestsBefore = [deletion, registrationWith('second-token'), deletion];
      expect(fakeCloud.requests).toMatchObject(requestsBefore);

      await registerSlowly('third-token');

      expect(fakeCloud.requests).toMatchObject([...requestsBefore, registrationWith('third-token')]);
    });
  });
});

describe('a lamp that is set up again while the cloud is still deleting it', () => {
  let respondToDeletion: (response: FakeResponse) => void;
  beforeEach(async () => {
    const { promise, resolve } = createDeferred<FakeResponse>();
    respondToDeletion = resolve;
    // Only the deletion hangs. Later requests get the default response again.
    fakeCloud.respond.mockReturnValueOnce(promise);
    dispatch(removeDeviceSignal(lamp));
    // The saga has run up to its request by now, so the deletion is already in the map when the
    // registration starts.
    setUpLamp('second-token');
    await vi.advanceTimersByTimeAsync(5_000);
    expect(fakeCloud.requests).toMatchObject([deletion]);
  });
  // Responding again has no effect in tests that have already done so.
  afterEach(() => respondToDeletion(SUCCESS)); // or the deletion would go on in the next test

  it('is registered after the deletion', async () => {
    respondToDeletion(SUCCESS);
    await vi.advanceTimersByTimeAsync(1_000);

    expect(fakeCloud.requests).toMatchObject([deletion, registrationWith('second-token')]);
  });

  it('stays in the app, with its new token', async () => {
    respondToDeletion(SUCCESS);
    await vi.advanceTimersByTimeAsync(1_000);

    // The saga read "first-token" before the deletion and finds "second-token" after it. It takes
    // this for a new setup and doesn't remove the lamp.
    const stored = { accessToken: 'second-token', cloudDeviceId: 'cloud-lamp' };
    expect(getState().devices.lamp).toMatchObject(stored);
  });

  it('is registered with its latest token if the user sets it up twice', async () => {
    setUpLamp('third-token');
    respondToDeletion(SUCCESS);
    await vi.advanceTimersByTimeAsync(1_000);

    // Both setups register the lamp when the deletion has ended. By then, "second-token" is outdated.
    const registration = registrationWith('third-token');
    expect(fakeCloud.requests).toMatchObject([deletion, registration, registration]);
  });

  it('is registered within a minute if the cloud does not respond to the deletion', async () => {
    // With the five seconds of the setup, this makes 60. Nothing has answered the deletion, so a
    // timeout has to release the registration.
    await vi.advanceTimersByTimeAsync(55_000);

    expect(fakeCloud.requests).toMatchObject([deletion, registrationWith('second-token')]);
  });
});

it('a lamp is deleted from the cloud if the user cancels its setup during the registration', async () => {
  setUpLamp('second-token');
  // This changes the store without starting the saga, so the expected deletion must follow from
  // the registration, which finds the lamp gone.
  dispatch(deviceActions.removeDevice(lamp));
  await vi.advanceTimersByTimeAsync(1_000);

  expect(fakeCloud.requests).toMatchObject([registrationWith('second-token'), deletion]);
});

it('the log says that a deletion has failed, but not what the cloud responded, which may be secret', async () => {
  fakeCloud.respond.mockResolvedValue({ status: 500, body: { token: 'secret' } });

  dispatch(removeDeviceSignal(lamp));
  // Shorter than the first pause, so there is just one attempt. Later failures wouldn't be logged
  // anyway, because only the first one reaches the saga.
  await vi.advanceTimersByTimeAsync(1_000);

  expect(logWarning.mock.calls).toEqual([
    ['removeDeviceSaga', 'error deleting device from cloud', 'Request failed with status code 500'],
  ]);
});
