import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { dispatch, getState } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import { deviceActions } from '#/devices/devicesSlice';
import { registerDevice } from '../registerDevice';
import { homeSync } from '../sync/sharedLists';
import {
  deleteLampFromAppAndCloud,
  lamp,
  sentRequests,
  startWithLampInCloud,
} from './testing/startWithLampInCloud';

// The setup of a lamp registers it with the cloud. Its removal deletes it there. Both can happen at the same time.

vi.mock('#/core/environment', async (original) => ({
  ...(await original<typeof import('#/core/environment')>()),
  getApiEndpoint: async () => 'http://cloud',
}));
vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));

const REGISTRATION = 'POST /device';
const DELETION = 'DELETE /device/cloud-lamp';

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(homeSync, 'untilRead').mockResolvedValue(); // other phones have changed nothing
  startWithLampInCloud();
});
afterEach(async () => {
  dispatch(accountActions.logout()); // ends all retries
  await vi.runAllTimersAsync();
  vi.useRealTimers();
});

/** Adds the lamp, which was already set up before the test, with a new token. Then registers it with the cloud. */
async function setUpLampAgain(accessToken: string): Promise<void> {
  const newLamp = { ...lamp, accessToken, cloudDeviceId: undefined };
  dispatch(deviceActions.addDevice(newLamp));
  await registerDevice(newLamp, 'test');
}

it('a lamp whose setup is cancelled during its registration is deleted from the cloud', async () => {
  const registration = setUpLampAgain('second-token');
  dispatch(deviceActions.removeDevice(lamp)); // only from the app, as a cancelled setup does
  await registration;

  expect(sentRequests()).toEqual([REGISTRATION, DELETION]);
});

describe('a lamp that is set up again while it is being deleted', () => {
  it('stays in the app', async () => {
    fakeCloud.respond.mockResolvedValue({ body: { id: 'new-cloud-id' } });
    deleteLampFromAppAndCloud();
    await setUpLampAgain('second-token');

    expect(getState().devices.lamp).toMatchObject({
      accessToken: 'second-token',
      cloudDeviceId: 'new-cloud-id',
    });
  });

  it('is registered after its deletion', async () => {
    deleteLampFromAppAndCloud();
    const registration = setUpLampAgain('second-token');
    expect(sentRequests()).not.toContain(REGISTRATION);

    await registration;
    expect(sentRequests()).toEqual([DELETION, REGISTRATION]);
  });

  it('is registered with its latest token if it is set up twice', async () => {
    deleteLampFromAppAndCloud();
    await Promise.all([setUpLampAgain('second-token'), setUpLampAgain('third-token')]);

    expect(sentRequests()).toEqual([DELETION, REGISTRATION, REGISTRATION]);
    for (const { body } of fakeCloud.requests.slice(1))
      expect(JSON.parse(String(body))).toMatchObject({ accessToken: 'third-token' });
  });

  it('is registered even if the cloud does not answer the deletion', async () => {
    const lateAnswer = sleep(600_000).then(() => ({}));
    fakeCloud.respond.mockReturnValueOnce(lateAnswer);

    deleteLampFromAppAndCloud();
    const registration = setUpLampAgain('second-token');
    await vi.advanceTimersByTimeAsync(60_000);
    await registration;

    expect(sentRequests()).toEqual([DELETION, REGISTRATION]);
  });

  it('is not deleted later if the cloud was down during the deletion', async () => {
    fakeCloud.respond.mockResolvedValue({ status: 503 });
    deleteLampFromAppAndCloud();
    await vi.advanceTimersByTimeAsync(5_000); // the app would retry the deletion after ten seconds

    fakeCloud.respond.mockResolvedValue({ body: { id: 'cloud-lamp' } });
    await setUpLampAgain('second-token');
    await vi.advanceTimersByTimeAsync(60_000);

    expect(sentRequests()).toEqual([DELETION, REGISTRATION]);
  });
});
