import { beforeEach, describe, expect, it } from 'vitest';
import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, deviceActions } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { changeOnThisPhone, createPhoneStore, removedAt } from '../testing/createPhoneStore';
import { applyCloudSettings } from './applySettings';

const DAY = 86_400_000;
const HUNDRED_DAYS_AGO = Date.now() - 100 * DAY;

const lamp = createColourLamp('lamp', { onboardingComplete: true });
const strip = createColourLamp('strip', { onboardingComplete: true });

/** Simulates an answer of the cloud that contains these devices. They were all set up a hundred days ago. */
function readFromCloud(devices: DeviceRecord[], requestedAt?: number): void {
  // A setup first removes the device's old record.
  const timesOfSetup = { ...removedAt(HUNDRED_DAYS_AGO), made: HUNDRED_DAYS_AGO };
  const times = Object.fromEntries(devices.map(({ localDeviceId }) => [localDeviceId, timesOfSetup]));
  applyCloudSettings({ devices, configuration: { times: { devices: times } } }, requestedAt);
}

describe('after months offline, a routine that a lamp has yet to store', () => {
  beforeEach(() => {
    createPhoneStore();
    readFromCloud([lamp, strip], HUNDRED_DAYS_AGO);
    changeOnThisPhone(deviceActions.updateDevice({ localDeviceId: 'lamp', routinesRequireUpdate: [201] }));
  });

  it('is still sent to the lamp', () => {
    readFromCloud([lamp, strip]);

    expect(getState().devices.lamp?.routinesRequireUpdate).toEqual([201]);
  });

  it('does not bring the lamp back if another phone has removed it', () => {
    readFromCloud([strip]);

    expect(getState().devices).toEqual({ strip });
  });
});
