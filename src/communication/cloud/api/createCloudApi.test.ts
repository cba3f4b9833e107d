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

beforeEach(() => {
  fakeCloud.reset();
  respondWith('{"success":true,"rooms":[]}');
});
afterEach(() => cloudHealthCheck.stop());

function respondWith(body: string): void {
  fakeCloud.respond.mockResolvedValue({ body });
}

/** Creates an API while `tokenAtCreation` is the account's token. `currentToken` may come from a later login. */
function createApi({ tokenAtCreation, currentToken }: { tokenAtCreation: string; currentToken: string }) {
  return createCloudApi({
    boundToken: tokenAtCreation,
    readAccountToken: () => currentToken,
    show: () => {},
    handleLogout: () => {},
  });
}

const api = createApi({ tokenAtCreation: 'my-token', currentToken: 'my-token' });

describe('the token in a request', () => {
  const tokenOfLastRequest = () => fakeCloud.requests.at(-1)?.headers?.Authorization;

  /** The requests that connections to devices send. A connection keeps the API that it was created with. */
  const requestsToDevice: Record<string, (api: CloudApi) => Promise<unknown>> = {
    sendRestCommand: (api) => api.sendRestCommand('lamp', { path: 'system/info', method: 'GET' }),
    getDeviceInfo: (api) => api.getDeviceInfo('lamp'),
    getDeviceState: (api) => api.getDeviceState('lamp'),
    getDevicePing: (api) => api.getDevicePing('lamp'),
    updateFW: (api) => api.updateFW('lamp', { url: '' }),
    setDeviceState: (api) => api.setDeviceState('lamp', { payload: {} }),
    sendCommand: (api) => api.sendCommand('lamp', {}),
  };

  it('is the one that the API was created with, even after another login', async () => {
    const earlierApi = createApi({ tokenAtCreation: 'earlier-token', currentToken: 'new-token' });

    for (const [name, send] of Object.entries(requestsToDevice)) {
      await send(earlierApi);
      expect(tokenOfLastRequest(), name).toBe('Bearer earlier-token');
    }
    await earlierApi.updateDevice('lamp', {});
    expect(tokenOfLastRequest()).toBe('Bearer earlier-token');
  });

  describe('if the API was created before the login', () => {
    const apiFromBeforeLogin = createApi({ tokenAtCreation: '', currentToken: 'new-token' });

    it('is the current user’s token for requests to a device', async () => {
      for (const [name, send] of Object.entries(requestsToDevice)) {
        await send(apiFromBeforeLogin);
        expect(tokenOfLastRequest(), name).toBe('Bearer new-token');
      }
    });

    it('is empty for all other requests', async () => {
      await apiFromBeforeLogin.updateDevice('lamp', {});
      expect(tokenOfLastRequest()).toBe('Bearer ');
    });
  });

  it.each(['other-token', ''])('is the one that the caller names for the settings: "%s"', async (token) => {
    await api.getSettingsFromCloud(token);
    expect(tokenOfLastRequest()).toBe(`Bearer ${token}`);
  });

  it('is the API’s own if the caller names an empty one for the profile', async () => {
    await api.profileGet('');
    expect(tokenOfLastRequest()).toBe('Bearer my-token');
  });

  it('is missing if the request needs no login', async () => {
    // The response suits only the last request, but all three are sent.
    await api.profileLogin({ email: 'a', password: 'b' }).catch(() => {});
    await api.getTermsOfUse().catch(() => {});
    await api.profileRequestPasswordReset('a');

    expect(fakeCloud.requests).toHaveLength(3);
    for (const { headers } of fakeCloud.requests) expect(headers?.Authorization).toBeUndefined();
  });
});

it('the terms of use are requested in the phone’s language', async () => {
  await api.getTermsOfUse().catch(() => {}); // the response contains no terms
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

/** Calls an operation with arguments that suit all of them. Returns whether it rejects or returns an error. */
async function fails(name: keyof CloudApi): Promise<boolean> {
  const operation = api[name] as (...args: unknown[]) => Promise<{ error?: unknown } | null | undefined>;
  try {
    const result = await operation('1', {});
    return Boolean(result?.error);
  } catch {
    return true;
  }
}

it.each([
  ['a web page', '<h1>Back soon</h1>'],
  ['an error with the status of a success', '{"statusCode":503,"message":"Back soon"}'],
])('every operation fails if the response is %s', async (_, response) => {
  respondWith(response);
  const { sendBatchCommand, ...others } = api;

  for (const name of Object.keys(others) as (keyof typeof others)[])
    expect(await fails(name), name).toBe(true);
  // This operation returns nothing if it fails.
  expect(await sendBatchCommand([])).toBeUndefined();
});

describe('an operation that changes something', () => {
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

  it.each(['{"error":"Too busy"}', '{"success":false}', 'false'])(
    'fails if the response is %s',
    async (response) => {
      respondWith(response);
      for (const name of changes) expect(await fails(name), name).toBe(true);
    },
  );

  it.each(['OK', '', 'null'])('succeeds if the response is "%s"', async (response) => {
    respondWith(response);
    for (const name of changes) expect(await fails(name), name).toBe(false);
  });
});

describe.each(['OK', '', 'null'])('if the cloud only responds with "%s"', (response) => {
  beforeEach(() => respondWith(response));

  it('a new password counts as accepted', async () => {
    expect(await api.profileChangePassword('old', 'new')).toEqual({ success: true });
  });

  it('the result of a change to the profile is what was sent', async () => {
    expect(await api.profileEdit({ firstName: 'Kim' })).toEqual({ firstName: 'Kim' });
  });
});

it('the account is not deleted if the response is a list', async () => {
  respondWith('[]');
  expect(await fails('profileDelete')).toBe(true);
});

it('a device’s refusal is returned, not thrown', async () => {
  respondWith('{"type":"error","error":"No routine slots left"}');
  expect(await api.sendCommand('lamp', {})).toMatchObject({ type: 'error' });
  expect(await api.setDeviceState('lamp', { payload: {} })).toMatchObject({ type: 'error' });
});

it('a weather forecast may contain null for missing values, which are left out', async () => {
  respondWith('{"data":{"instant":{"details":{"air_temperature":7,"temp_max":null}},"next_1_hours":null}}');
  const { data } = await api.getWeatherCondition('1', '2');
  expect(data).toEqual({ instant: { details: { air_temperature: 7 } } });
});
