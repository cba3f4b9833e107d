import { onTestFinished, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import * as log from '#/core/logging/log';
import { type FakeResponse, fakeCloud } from '#/core/requests/testing/fakeCloud';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { sleep } from '#/core/time';
import { deviceActions, devicesSlice, removeDeviceSignal } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import type { HttpRequest } from '#/platform/http';
import { registerDevice } from '../../registerDevice';
import { settingsSyncSlice } from '../../sync/settingsSyncSlice';
import { homeSync } from '../../sync/sharedLists';
import { connectFakeCloud } from '../../testing/connectFakeCloud';
import { deleteDeviceSagas } from '../deleteDeviceSagas';

const registeredLamp = createColourLamp('lamp', {
  cloudDeviceId: 'cloud-lamp',
  accessToken: 'first-token',
  onboardingComplete: true,
});
const unregisteredLamp = { ...registeredLamp, cloudDeviceId: undefined };

/** A cloud for a single lamp, which has the same id after each registration. */
class CloudForLamp {
  hasLamp = true;
  /** What the cloud has done, in this order. Requests that it doesn't know are added as they are. */
  log: string[] = [];
  deletionSeconds = 0;
  registrationSeconds = 0;
  answersDeletions = true;
  /** The response to all deletions, while they fail. */
  failure: FakeResponse | null = null;

  async respond({ method, url, body }: HttpRequest): Promise<FakeResponse> {
    const request = `${method} ${url}`;
    if (request === 'DELETE http://cloud/device/cloud-lamp') return this.#delete();
    if (request !== 'POST http://cloud/device') {
      this.log.push(request);
      return { status: 404 };
    }
    if (this.registrationSeconds) await sleep(this.registrationSeconds * 1000);
    this.hasLamp = true;
    this.log.push(`registered with ${JSON.parse(String(body)).accessToken}`);
    return { body: { id: 'cloud-lamp' } };
  }

  async #delete(): Promise<FakeResponse> {
    if (this.failure) {
      this.log.push('deletion failed');
      return this.failure;
    }
    if (!this.answersDeletions) {
      this.log.push('deletion not answered');
      await sleep(600_000); // long after every timeout of the app
      return { status: 504 };
    }
    if (this.deletionSeconds) await sleep(this.deletionSeconds * 1000);
    this.hasLamp = false;
    this.log.push('deleted');
    return {};
  }
}

/** Starts an app whose only device is a lamp. It was set up with "first-token", and is registered with the cloud. */
export const startHomeWithLamp = () => startHome(registeredLamp);

/** Starts an app whose only device is a lamp that the cloud doesn't know. */
export const startHomeWithUnregisteredLamp = () => startHome(unregisteredLamp);

function startHome(lamp: typeof unregisteredLamp | typeof registeredLamp) {
  vi.useFakeTimers();
  const cloud = new CloudForLamp();
  cloud.hasLamp = lamp === registeredLamp;
  connectFakeCloud();
  fakeCloud.respond.mockImplementation((request) => cloud.respond(request));

  const slices = [accountSlice, devicesSlice, settingsSyncSlice] as const;
  const { dispatch, getState, runSaga } = createTestStore(slices);
  runSaga(deleteDeviceSagas);
  dispatch(accountActions.setAccountToken('account-token'));
  dispatch(deviceActions.addDevice(lamp));

  const warnings: string[] = [];
  vi.spyOn(log, 'warnS').mockImplementation((...parts) => void warnings.push(parts.join(': ')));
  // The app reads the changes of other phones before it sends a deletion again.
  const readOtherPhones = vi.spyOn(homeSync, 'untilRead').mockResolvedValue();
  const otherPhoneAdds = (added: typeof lamp) =>
    void readOtherPhones.mockImplementation(async () => {
      dispatch(deviceActions.setDevices({ lamp: added }));
    });

  function setUp(newLamp: typeof unregisteredLamp) {
    dispatch(deviceActions.addDevice(newLamp));
    void registerDevice(newLamp, 'test');
  }

  onTestFinished(async () => {
    dispatch(accountActions.logout()); // ends all retries
    await vi.runAllTimersAsync();
    vi.useRealTimers();
  });

  return {
    seconds: (count: number) => vi.advanceTimersByTimeAsync(count * 1000),

    userRemovesLamp: () => void dispatch(removeDeviceSignal(lamp)),
    /** Adds the lamp to the app, and registers it with the cloud. Each setup gives the lamp a new token. */
    userSetsUpLamp: ({ token }: { token: string }) => setUp({ ...unregisteredLamp, accessToken: token }),
    /** Does the same, but the user doesn't finish the last steps of the setup, such as choosing a name. */
    userBeginsToSetUpLamp: ({ token }: { token: string }) =>
      setUp({ ...unregisteredLamp, accessToken: token, onboardingComplete: false }),
    userCancelsSetup: () => void dispatch(deviceActions.removeDevice(lamp)),

    otherPhoneSetsUpLamp: () => otherPhoneAdds(registeredLamp),
    /** The other phone has added the lamp to the home, but not yet registered it with the cloud. */
    otherPhoneBeginsToSetUpLamp: () => otherPhoneAdds(unregisteredLamp),

    cloudGoesDown() {
      cloud.failure = { status: 503 };
    },
    cloudComesBack() {
      cloud.failure = null;
    },
    cloudFailsWith(failure: FakeResponse) {
      cloud.failure = failure;
    },
    cloudNeedsForDeletion({ seconds }: { seconds: number }) {
      cloud.deletionSeconds = seconds;
    },
    cloudNeedsForRegistration({ seconds }: { seconds: number }) {
      cloud.registrationSeconds = seconds;
    },
    cloudDoesNotAnswerDeletions() {
      cloud.answersDeletions = false;
    },

    /** What the cloud has done, such as "deleted" and "registered with first-token". */
    cloudLog: cloud.log,
    /** Returns where the lamp is: in the app, in the cloud, in both or nowhere. */
    lampIsIn() {
      const isInApp = Object.keys(getState().devices).length > 0;
      return [...(isInApp ? ['app'] : []), ...(cloud.hasLamp ? ['cloud'] : [])];
    },
    /** Returns the token and the cloud's id that the app has stored for the lamp. */
    storedLamp() {
      const { accessToken: token, cloudDeviceId: cloudId } = getState().devices.lamp ?? {};
      return { token, cloudId };
    },
    warnings,
  };
}
