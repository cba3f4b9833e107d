import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { cloudHealthCheck } from './cloudHealthCheck';
import { type CloudApi, createCloudApi } from './createCloudApi';

vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));
vi.mock('#/core/environment', async (original) => ({
  ...(await original<typeof import('#/core/environment')>()),
  getApiEndpoint: async () => 'http://cloud',
}));
vi.mock('#/i18n/locale', async (original) => ({
  ...(await original<typeof import('#/i18n/locale')>()),
  getLocale: async () => 'de',
}));
vi.spyOn(console, 'log').mockReturnValue();

let api: CloudApi;
afterEach(() => cloudHealthCheck.stop());
beforeEach(() => {
  fakeCloud.reset();
  respondWith('{"success":true,"rooms":[]}');
  api = createApi({ boundToken: 'my-token', currentToken: 'my-token' });
});

describe('requests are sent with', () => {
  it('the token that the API was created with, even after another login', async () => {
    const oldApi = createApi({ boundToken: 'old', currentToken: 'new' });
    await sendDeviceRequests(oldApi);
    await oldApi.updateDevice('lamp', {});

    expect(fakeCloud.requests).toHaveLength(8);
    for (const { headers } of fakeCloud.requests) expect(headers?.Authorization).toBe('Bearer old');
  });

  it('the current token if they are for a device and the API was created before the login', async () => {
    await sendDeviceRequests(createApi({ boundToken: '', currentToken: 'new' }));

    expect(fakeCloud.requests).toHaveLength(7);
    for (const { headers } of fakeCloud.requests) expect(headers?.Authorization).toBe('Bearer new');
  });

  it('an empty token if they are for anything else and the API was created before the login', async () => {
    await createApi({ boundToken: '', currentToken: 'new' }).updateDevice('lamp', {});
    expect(fakeCloud.requests).toMatchObject([{ headers: { Authorization: 'Bearer ' } }]);
  });

  it('the token that the caller names for the settings, even if it is empty', async () => {
    await api.getSettingsFromCloud('new');
    await api.getSettingsFromCloud('');
    expect(fakeCloud.requests).toMatchObject([
      { headers: { Authorization: 'Bearer new' } },
      { headers: { Authorization: 'Bearer ' } },
    ]);
  });

  it('the API’s own token if the caller names an empty one for the profile', async () => {
    await api.profileGet('');
    expect(fakeCloud.requests).toMatchObject([{ headers: { Authorization: 'Bearer my-token' } }]);
  });

  it('no token at all if they need no login', async () => {
    await api.profileLogin({ email: 'a', password: 'b' }).catch(() => {});
    await api.getTermsOfUse().catch(() => {});
    await api.profileRequestPasswordReset('a');

    expect(fakeCloud.requests).toHaveLength(3);
    for (const { headers } of fakeCloud.requests) expect(headers?.Authorization).toBeUndefined();
  });
});

it('requests the terms of use in the phone’s language', async () => {
  await api.getTermsOfUse().catch(() => {});
  expect(fakeCloud.requests).toMatchObject([
    { url: 'http://cloud/legal/termsOfUse?locale=de', headers: { 'Accept-Language': 'de' } },
  ]);
});

describe('the code of an air filter', () => {
  it.each([
    ['F100-1', 'http://cloud/c/F100-1'],
    ['../auth/profile?x#y', 'http://cloud/c/..%2Fauth%2Fprofile%3Fx%23y'],
    ['%2e%2e', 'http://cloud/c/%252e%252e'],
  ])('is sent as a single segment of the path: %j', async (code, url) => {
    expect(await api.checkFilterCode(code)).toMatchObject({ success: true });
    expect(fakeCloud.requests).toMatchObject([{ url }]);
  });

  it.each(['', '.', '..'])('counts as a failed scan, without a request, if it is %j', async (code) => {
    expect(await api.checkFilterCode(code)).toEqual({ success: false });
    expect(fakeCloud.requests).toEqual([]);
  });
});

it.each(['<h1>Back soon</h1>', '{"statusCode":503,"message":"Back soon"}'])(
  'every request fails if the cloud responds with %s',
  async (response) => {
    respondWith(response);
    const { sendBatchCommand, ...others } = api;

    for (const name of Object.keys(others) as (keyof typeof others)[])
      expect(await fails(name), name).toBe(true);
    // This operation returns nothing if it fails.
    expect(await sendBatchCommand([])).toBeUndefined();
  },
);

describe('every change', () => {
  const changes = [
    'updateDevice',
    'sendSettingsToCloud',
    'addUpdateEffects',
    'deleteEffects',
    'saveAutomation',
    'profileEdit',
    'profileChangePassword',
    'profileRequestPasswordReset',
    'profileDelete',
    'unlinkAlexa',
  ] as const;

  it.each(['{"error":"Too busy"}', '{"success":false}', 'false'])('fails after %s', async (response) => {
    respondWith(response);
    for (const name of changes) expect(await fails(name), name).toBe(true);
  });

  it.each(['OK', '', 'null'])('succeeds after "%s"', async (response) => {
    respondWith(response);
    for (const name of changes) expect(await fails(name), name).toBe(false);
  });
});

describe.each(['OK', '', 'null'])('after the response "%s"', (response) => {
  beforeEach(() => respondWith(response));

  it('a new password counts as accepted', async () => {
    expect(await api.profileChangePassword('old', 'new')).toEqual({ success: true });
  });

  it('the new profile is the one that was sent', async () => {
    expect(await api.profileEdit({ firstName: 'Kim' })).toEqual({ firstName: 'Kim' });
  });
});

it('the account is not deleted if the response is a list', async () => {
  respondWith('[]');
  expect(await fails('profileDelete')).toBe(true);
});

it('returns a device’s own refusals', async () => {
  respondWith('{"type":"error","error":"No routine slots left"}');
  expect(await api.sendCommand('lamp', {})).toMatchObject({ type: 'error' });
  expect(await api.setDeviceState('lamp', { payload: {} })).toMatchObject({ type: 'error' });
});

it('reads a weather forecast whose missing values are null', async () => {
  respondWith('{"data":{"instant":{"details":{"air_temperature":7,"temp_max":null}},"next_1_hours":null}}');
  const { data } = await api.getWeatherCondition('1', '2');
  expect(data).toEqual({ instant: { details: { air_temperature: 7 } } });
});

function createApi({ boundToken, currentToken }: { boundToken: string; currentToken: string }) {
  const readAccountToken = () => currentToken;
  return createCloudApi({ boundToken, readAccountToken, show: () => {}, handleLogout: () => {} });
}

function respondWith(body: string) {
  fakeCloud.respond.mockResolvedValue({ body });
}

/** Sends each of the seven requests that the connections to devices use. */
async function sendDeviceRequests(api: CloudApi) {
  await api.sendRestCommand('lamp', { path: 'system/info', method: 'GET' });
  await api.getDeviceInfo('lamp');
  await api.getDeviceState('lamp');
  await api.getDevicePing('lamp');
  await api.updateFW('lamp', { url: '' });
  await api.setDeviceState('lamp', { payload: {} });
  await api.sendCommand('lamp', {});
}

/** Some operations reject if they fail. Others return the failure. */
async function fails(name: keyof CloudApi): Promise<boolean> {
  const operation = api[name] as (...args: unknown[]) => Promise<{ error?: unknown } | null | undefined>;
  try {
    const result = await operation('1', {});
    return Boolean(result?.error);
  } catch {
    return true;
  }
}
