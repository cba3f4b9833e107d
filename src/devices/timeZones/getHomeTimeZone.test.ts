import { afterEach, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '../devicesSlice';
import { createWhiteLamp } from '../testing/deviceRecords';
import { getHomeTimeZone } from './getHomeTimeZone';

// New automations use the home's time zone, even while the phone is travelling. The app finds it out from the devices,
// which have stored the time zone of their setup.

afterEach(() => vi.unstubAllEnvs());

it.each([
  [
    'the one in which most devices were set up',
    {
      phone: 'America/New_York',
      devices: ['Europe/Athens', 'Europe/Berlin', 'Europe/Berlin'],
      home: 'Europe/Berlin',
    },
  ],
  [
    'the phone’s if any device was set up there, because the user may have moved',
    {
      phone: 'Europe/Athens',
      devices: ['Europe/Berlin', 'Europe/Berlin', 'Europe/Athens'],
      home: 'Europe/Athens',
    },
  ],
  [
    'the phone’s if no device has stored one',
    { phone: 'America/New_York', devices: [undefined], home: 'America/New_York' },
  ],
])('the home’s time zone is %s', (_, { phone, devices, home }) => {
  vi.stubEnv('TZ', phone);
  const store = createTestStore([devicesSlice]);
  for (const [index, timeZoneName] of devices.entries())
    store.dispatch(
      deviceActions.addDevice(createWhiteLamp(`lamp ${index}`, { onboardingComplete: true, timeZoneName })),
    );

  expect(getHomeTimeZone()).toBe(home);
});
