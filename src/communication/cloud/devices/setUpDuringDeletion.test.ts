import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { dispatch, getState } from '#/core/store/storeAccess';
import { type DeviceRecord, deviceActions } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { registerDevice } from '../registerDevice';
import { homeSync } from '../sync/sharedLists';
import { lamp, removeAsUser, sentMethods, startWithLampInCloud } from './testing/startWithLampInCloud';

// A setup registers a device with the cloud, and the removal of a device deletes it there. Both can happen at the same
// time. Afterwards, the cloud must have the same devices as the app.

vi.mock('#/core/environment', async (original) => ({
  ...(await original<typeof import('#/core/environment')>()),
  getApiEndpoint: async () => 'http://cloud',
}));
vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(homeSync, 'untilRead').mockResolvedValue(); // other phones have changed nothing
  startWithLampInCloud(); // with the id 'cloud-lamp' and the token 'first-token'
});
afterEach(async () => {
  // A logout ends all retries.
  dispatch(accountActions.logout());
  await vi.runAllTimersAsync();
  vi.useRealTimers();
});

/** Adds the lamp as a setup does: with a new token, and without its id in the cloud. Then registers it. */
async function setUpLampAgain(accessToken: string): Promise<void> {
  const record: DeviceRecord = { ...lamp, accessToken, cloudDeviceId: undefined };
  dispatch(deviceActions.addDevice(record));
  await registerDevice(record, 'test');
}

it('a device whose setup is cancelled during its registration is deleted from the cloud again', async () => {
  const newLamp = createColourLamp('lamp'); // has no id in the cloud yet
  fakeCloud.respond.mockResolvedValue({ body: { id: 'cloud-lamp' } }); // the registration returns its id
  dispatch(deviceActions.setDevices({ lamp: newLamp }));
  const registration = registerDevice(newLamp, 'test');

  dispatch(deviceActions.removeDevice(newLamp)); // as a cancelled setup does, without deleting it in the cloud
  await registration;

  expect(sentMethods()).toEqual(['POST', 'DELETE']);
  expect(fakeCloud.requests[1]!.url).toBe('http://cloud/device/cloud-lamp');
});

describe('a device that is set up again while it is being deleted', () => {
  it('stays, and is registered after its deletion', async () => {
    fakeCloud.respond.mockResolvedValue({ body: { id: 'new-cloud-id' } }); // the registration returns it

    removeAsUser(lamp);
    const registration = setUpLampAgain('second-token');
    expect(sentMethods()).not.toContain('POST'); // the registration waits for the deletion
    await registration;

    expect(sentMethods()).toEqual(['DELETE', 'POST']);
    expect(getState().devices.lamp).toMatchObject({
      accessToken: 'second-token',
      cloudDeviceId: 'new-cloud-id',
    });
  });

  it('is always registered with its latest token, even if it is set up twice', async () => {
    removeAsUser(lamp);
    await Promise.all([setUpLampAgain('second-token'), setUpLampAgain('third-token')]);

    // Both registrations wait for the deletion, and then use the token that is valid by then.
    expect(sentMethods()).toEqual(['DELETE', 'POST', 'POST']);
    const registrations = fakeCloud.requests.filter(({ method }) => method === 'POST');
    for (const { body } of registrations)
      expect(JSON.parse(String(body))).toMatchObject({ accessToken: 'third-token' });
  });

  it('is registered even if the cloud does not answer the deletion', async () => {
    fakeCloud.respond.mockReturnValueOnce(
      new Promise((answer) => {
        onTestFinished(() => answer({ body: {} })); // ends the deletion, which later tests would wait for
      }),
    );

    removeAsUser(lamp);
    const registration = setUpLampAgain('second-token');
    await vi.advanceTimersByTimeAsync(60_000);
    await registration;

    expect(sentMethods()).toEqual(['DELETE', 'POST']);
  });

  it('is not deleted later if the cloud was down during the deletion', async () => {
    fakeCloud.respond.mockResolvedValue({ status: 503 });
    removeAsUser(lamp);
    await vi.advanceTimersByTimeAsync(5_000); // the app would retry the deletion after ten seconds

    fakeCloud.respond.mockResolvedValue({ body: { id: 'cloud-lamp' } });
    await setUpLampAgain('second-token');
    await vi.advanceTimersByTimeAsync(60_000);

    expect(sentMethods()).toEqual(['DELETE', 'POST']);
  });
});
