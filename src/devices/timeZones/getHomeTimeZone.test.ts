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
const lampInBerlin = { onboardingComplete: true, timeZoneName: BERLIN };
const lampInAthens = { onboardingComplete: true, timeZoneName: ATHENS };
const lampWithoutZone = { onboardingComplete: true };
const unfinishedLampInNewYork = { onboardingComplete: false, timeZoneName: NEW_YORK };

it.each([
  [
    'that of most devices',
    { phone: NEW_YORK, devices: [lampInAthens, lampInBerlin, lampInBerlin], home: BERLIN },
  ],
  // The user may have moved.
  [
    'the phone’s if any device has it',
    { phone: ATHENS, devices: [lampInBerlin, lampInBerlin, lampInAthens], home: ATHENS },
  ],
  [
    'not the phone’s if only a device whose setup isn’t finished has it',
    { phone: NEW_YORK, devices: [lampInBerlin, unfinishedLampInNewYork], home: BERLIN },
  ],
  ['the phone’s if no device has one', { phone: NEW_YORK, devices: [lampWithoutZone], home: NEW_YORK }],
])('the home’s time zone is %s', (_, { phone, devices, home }) => {
  vi.stubEnv('TZ', phone);
  const store = createTestStore([devicesSlice]);
  for (const [index, device] of devices.entries())
    store.dispatch(deviceActions.addDevice(createWhiteLamp(`lamp ${index}`, device)));

  expect(getHomeTimeZone()).toBe(home);
});
