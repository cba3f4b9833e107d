import { afterEach, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '../devicesSlice';
import { createWhiteLamp } from '../testing/records';
import { getHomeTimeZone } from './getHomeTimeZone';

// New automations use the home's time zone, even while the phone is travelling. The app finds it out from the devices,
// which have stored the time zone of their setup.

afterEach(() => vi.unstubAllEnvs());

const BERLIN = 'Europe/Berlin';
const ATHENS = 'Europe/Athens';
const NEW_YORK = 'America/New_York';
const NO_TIME_ZONE = undefined;

/** Creates a store with one device for each of these time zones. The setup of all devices is finished. */
function addDevices(timeZones: (string | undefined)[]) {
  const store = createTestStore([devicesSlice]);
  for (const [index, timeZoneName] of timeZones.entries()) {
    const device = createWhiteLamp(`lamp ${index}`, { onboardingComplete: true, timeZoneName });
    store.dispatch(deviceActions.addDevice(device));
  }
  return store;
}

it.each([
  ['that of most devices', { phone: NEW_YORK, devices: [ATHENS, BERLIN, BERLIN], home: BERLIN }],
  // The user may have moved.
  ['the phone’s if any device has it', { phone: ATHENS, devices: [BERLIN, BERLIN, ATHENS], home: ATHENS }],
  ['the phone’s if no device has one', { phone: NEW_YORK, devices: [NO_TIME_ZONE], home: NEW_YORK }],
])('the home’s time zone is %s', (_, { phone, devices, home }) => {
  vi.stubEnv('TZ', phone);
  addDevices(devices);

  expect(getHomeTimeZone()).toBe(home);
});

it('the home’s time zone is not the phone’s if only a device whose setup isn’t finished has it', () => {
  vi.stubEnv('TZ', NEW_YORK);
  const store = addDevices([BERLIN]);
  const unfinished = createWhiteLamp('unfinished', { onboardingComplete: false, timeZoneName: NEW_YORK });
  store.dispatch(deviceActions.addDevice(unfinished));

  expect(getHomeTimeZone()).toBe(BERLIN);
});
