import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '../devicesSlice';
import { createWhiteLamp } from '../testing/deviceRecords';
import { getHomeTimeZone } from './getHomeTimeZone';

// New automations use the home's time zone, even while the phone is travelling. The app finds it out from the devices,
// which have stored the time zone of their setup.

beforeEach(() => void createTestStore([devicesSlice]));
afterEach(() => vi.unstubAllEnvs());

const BERLIN = 'Europe/Berlin';
const ATHENS = 'Europe/Athens';
const NEW_YORK = 'America/New_York';

it.each([
  ['that of most devices', { phone: NEW_YORK, devices: [ATHENS, BERLIN, BERLIN], home: BERLIN }],
  // The user may have moved.
  ['the phone’s if any device has it', { phone: ATHENS, devices: [BERLIN, BERLIN, ATHENS], home: ATHENS }],
  ['the phone’s if no device has one', { phone: NEW_YORK, devices: [undefined], home: NEW_YORK }],
])('the home’s time zone is %s', (_, { phone, devices, home }) => {
  vi.stubEnv('TZ', phone);
  for (const [index, timeZoneName] of devices.entries()) {
    const lamp = createWhiteLamp(`lamp ${index}`, { onboardingComplete: true, timeZoneName });
    dispatch(deviceActions.addDevice(lamp));
  }

  expect(getHomeTimeZone()).toBe(home);
});

it('a device whose setup isn’t finished doesn’t affect the home’s time zone', () => {
  vi.stubEnv('TZ', NEW_YORK);
  const lamp = createWhiteLamp('lamp', { onboardingComplete: true, timeZoneName: BERLIN });
  const newLamp = createWhiteLamp('new lamp', { onboardingComplete: false, timeZoneName: NEW_YORK });
  dispatch(deviceActions.addDevice(lamp));
  dispatch(deviceActions.addDevice(newLamp));

  expect(getHomeTimeZone()).toBe(BERLIN);
});
