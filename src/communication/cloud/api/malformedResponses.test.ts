import { beforeEach, expect, it, vi } from 'vitest';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { AirPuvraFilterStatusService } from './airPuvraFilterStatusService';
import { authService } from './authService';
import { cloudService } from './cloudService';
import { createTestApi } from './testing/createTestApi';

// Some fields of the cloud's responses have another type than usual, or are missing. The app must accept the responses.

vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));
vi.mock('#/platform/storage', () => import('#/core/testing/fakeStorage'));

beforeEach(() => fakeCloud.reset());

it('the cloud’s id for a device is converted to text if it is a number', async () => {
  fakeCloud.respond.mockResolvedValue({ body: { id: 12 } });

  const device = { deviceId: 'lamp', name: 'Lamp', productId: 'any-lamp', debugId: '' };
  expect(await cloudService.addDeviceToSmo('token', device)).toEqual({ id: '12' });
});

it('the expiry date of a filter may be a number instead of a text', async () => {
  const validUntil = Date.UTC(2027, 5);
  fakeCloud.respond.mockResolvedValue({ body: { validUntil } });

  const { createRelationWithFilterCodeAndLocalDeviceId } = AirPuvraFilterStatusService;
  const answer = await createRelationWithFilterCodeAndLocalDeviceId('token', 'filter-code', 'purifier');
  expect(answer).toEqual({ validUntil });
});

// The app merges the profile into the stored one. So a field with the value `undefined` would delete the stored value.
it.each([
  ['without its language if that is malformed', { email: 'kim@tovra.example', locale: null }],
  ['if `isConfirmedEmail` is missing', { email: 'kim@tovra.example' }],
])('the user’s profile is accepted %s', async (_, body) => {
  fakeCloud.respond.mockResolvedValue({ body });

  expect(await authService.profile('token')).toStrictEqual({ email: 'kim@tovra.example' });
});

// The cloud responds to commands with a list of devices and their routines, in a field with a misleading name.
it.each([
  ['device', [{ deviceId: 'lamp', routines: [{ id: 201 }] }, { deviceId: null }]],
  ['routine', [{ deviceId: 'lamp', routines: [{ id: null }, { id: 201 }] }]],
])('a %s without an id is left out of the cloud’s list', async (_, devices) => {
  fakeCloud.respond.mockResolvedValue({ body: { firstCommandResponse: devices } });

  expect(await cloudService.sendBatchCommand('token', [])).toEqual({
    firstCommandResponse: [{ deviceId: 'lamp', routines: [{ id: 201 }] }],
  });
});

it('missing values in a weather forecast, which are null, are left out', async () => {
  fakeCloud.respond.mockResolvedValue({
    body: '{"data":{"instant":{"details":{"air_temperature":7,"temp_max":null}},"next_1_hours":null}}',
  });

  const { data } = await createTestApi().getWeatherCondition('52.52', '13.41');

  expect(data).toEqual({ instant: { details: { air_temperature: 7 } } });
});
