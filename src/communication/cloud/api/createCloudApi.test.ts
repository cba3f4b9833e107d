import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { HttpRequest } from '#/platform/http';
import { createCloudApi } from './createCloudApi';

const success = '{"success":true,"rooms":[]}';
const { requests, cloud } = vi.hoisted(() => ({ requests: [] as HttpRequest[], cloud: { answer: '' } }));
vi.mock('#/platform/http', () => ({
  sendHttp: async (request: HttpRequest) => {
    requests.push(request);
    return { status: 200, headers: {}, body: new TextEncoder().encode(cloud.answer) };
  },
}));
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
  requests.length = 0;
  cloud.answer = success;
});

const apiOf = (boundToken: string, currentToken = '') =>
  createCloudApi({
    boundToken,
    readAccountToken: () => currentToken,
    show: () => {},
    handleLogout: () => {},
  });

const tokenOf = (request: HttpRequest | undefined) => request?.headers?.Authorization;

it('uses the token it was created with; only device clients fall back to the current one', async () => {
  const device = { path: 'system/info', method: 'GET' } as const;
  const forClients = (api: ReturnType<typeof apiOf>) => [
    api.sendRestCommand('id', device),
    api.getDeviceInfo('id'),
    api.getDeviceState('id'),
    api.getDevicePing('id'),
    api.updateFW('id', { url: '' }),
    api.setDeviceState('id', { payload: {} }),
    api.sendCommand('id', {}),
  ];
  await Promise.all(forClients(apiOf('', 'now')));
  expect(requests.map(tokenOf)).toEqual(Array(7).fill('Bearer now'));

  requests.length = 0;
  await Promise.all(forClients(apiOf('old', 'now')));
  await apiOf('old', 'now').updateDevice('id', {});
  expect(requests.map(tokenOf)).toEqual(Array(8).fill('Bearer old'));

  requests.length = 0;
  await apiOf('', 'now').updateDevice('id', {});
  await apiOf('old').profileGet('');
  await apiOf('old').getSettingsFromCloud('');
  await apiOf('').getSettingsFromCloud('just issued');
  expect(requests.map(tokenOf)).toEqual(['Bearer ', 'Bearer old', 'Bearer ', 'Bearer just issued']);
});

it.each([
  ['F100-1', '/c/F100-1'],
  ['../auth/profile?x#y', '/c/..%2Fauth%2Fprofile%3Fx%23y'],
  ['%2e%2e', '/c/%252e%252e'],
])('encodes the filter code %j as a single segment of the path', async (code, path) => {
  expect(await apiOf('t').checkFilterCode(code)).toMatchObject({ success: true });
  expect(requests.map(({ url }) => url)).toEqual([`http://cloud${path}`]);
});

it.each(['', '.', '..'])('treats the filter code %j as a failed scan', async (code) => {
  expect(await apiOf('t').checkFilterCode(code)).toEqual({ success: false });
  expect(requests).toEqual([]);
});

it('sends no token with requests that need no login', async () => {
  const api = apiOf('t');
  await api.profileLogin({ email: 'a', password: 'b' }).catch(() => {});
  await api.getTermsOfUse().catch(() => {});
  await api.profileRequestPasswordReset('a');
  expect(requests.map(tokenOf)).toEqual([undefined, undefined, undefined]);
  expect(requests[1]).toMatchObject({
    url: 'http://cloud/legal/termsOfUse?locale=de',
    headers: { 'Accept-Language': 'de' },
  });
});

type Operation = keyof ReturnType<typeof apiOf>;

/** Some operations reject, others return their failure in the answer. */
async function hasFailed(name: Operation): Promise<boolean> {
  const ask = apiOf('t')[name] as (...args: unknown[]) => Promise<{ error?: unknown } | null | undefined>;
  return ask('1', {}).then(
    (end) => Boolean(end?.error),
    () => true,
  );
}

it.each(['<h1>Back soon</h1>', '{"statusCode":503,"message":"Back soon"}'])(
  'treats %s as a failure, whatever the request',
  async (answer) => {
    cloud.answer = answer;
    for (const name of Object.keys(apiOf('t')) as Operation[])
      if (name !== 'sendBatchCommand') expect(await hasFailed(name), name).toBe(true);
    // This operation returns nothing if it fails.
    expect(await apiOf('t').sendBatchCommand([])).toBeUndefined();
  },
);

it('reads a weather forecast whose missing values are null', async () => {
  const details = { air_temperature: 7, temp_max: null };
  cloud.answer = JSON.stringify({ data: { instant: { details }, next_1_hours: null } });
  const { data } = await apiOf('t').getWeatherCondition('1', '2');
  expect(data).toEqual({ instant: { details: { air_temperature: 7 } } });
});

describe('a change', () => {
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

  it.each(['{"error":"Too busy"}', '{"success":false}', 'false'])('fails after %s', async (answer) => {
    cloud.answer = answer;
    for (const name of changes) expect(await hasFailed(name), name).toBe(true);
  });

  it.each(['OK', '', 'null'])('succeeds after "%s"', async (answer) => {
    cloud.answer = answer;
    for (const name of changes) expect(await hasFailed(name), name).toBe(false);
    expect(await apiOf('t').profileChangePassword('old', 'new')).toEqual({ success: true });
    expect(await apiOf('t').profileEdit({ firstName: 'Kim' })).toEqual({ firstName: 'Kim' });
  });

  it('fails to delete the account if the answer is a list', async () => {
    cloud.answer = '[]';
    expect(await hasFailed('profileDelete')).toBe(true);
  });
});

it('returns a device’s own refusals', async () => {
  cloud.answer = '{"type":"error","error":"No routine slots left"}';
  expect(await apiOf('t').sendCommand('1', {})).toMatchObject({ type: 'error' });
  expect(await apiOf('t').setDeviceState('1', { payload: {} })).toMatchObject({ type: 'error' });
});
