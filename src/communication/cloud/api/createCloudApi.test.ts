import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import * as environment from '#/core/environment';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import * as locale from '#/i18n/locale';
import { cloudHealthCheck } from './cloudHealthCheck';
import { type CloudApi, createCloudApi } from './createCloudApi';

vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));
vi.spyOn(environment, 'getApiEndpoint').mockResolvedValue('http://cloud');
vi.spyOn(locale, 'getLocale').mockResolvedValue('de'); // the phone's language

type Send = (api: CloudApi) => Promise<unknown>;

/** The token of the user who is logged in. */
let accountToken: string;
/** Creates the API that a new screen gets, or a new connection to a device. A screen gets another one after a login. */
const createApi = () =>
  createCloudApi({
    boundToken: accountToken,
    readAccountToken: () => accountToken,
    show: () => {},
    handleLogout: () => {},
  });
const letCloudRespond = (body: unknown) => fakeCloud.respond.mockResolvedValue({ body });

beforeEach(() => {
  accountToken = 'kim';
  fakeCloud.reset();
  // A response that suits all kinds of requests.
  letCloudRespond({ success: true, configuration: {}, accountToken: 'new', version: '1', content: 'Terms' });
});
afterEach(() => cloudHealthCheck.stop());

// Each request contains a user's token, which says whose home it is for. Kim's token is "kim", and Robin's is "robin".
const sentToken = () => fakeCloud.requests.at(-1)!.headers?.Authorization;

describe('when Robin logs in, requests to a lamp that is already connected contain', () => {
  it.each([
    [
      'Kim’s token if Kim was logged in before, because the lamp is in Kim’s home',
      { tokenBefore: 'kim', expected: 'Bearer kim' },
    ],
    [
      'Robin’s token if nobody was logged in before, because the lamp is in Robin’s home',
      { tokenBefore: '', expected: 'Bearer robin' },
    ],
  ])('%s', async (_, { tokenBefore, expected }) => {
    accountToken = tokenBefore;
    const lampApi = createApi();
    accountToken = 'robin';

    for (const [name, send] of Object.entries(requestsToDevice)) {
      await send(lampApi);
      expect(sentToken(), name).toBe(expected);
    }
  });
});

// A screen from before the login may still send a change. It must not reach Robin's home.
describe('when Robin logs in, a late change on a screen that is already open contains', () => {
  it.each([
    ['Kim’s token if Kim was logged in before', { tokenBefore: 'kim', expected: 'Bearer kim' }],
    ['an empty token if nobody was logged in before', { tokenBefore: '', expected: 'Bearer ' }],
  ])('%s', async (_, { tokenBefore, expected }) => {
    accountToken = tokenBefore;
    const screenApi = createApi();
    accountToken = 'robin';

    await screenApi.updateDevice('lamp', { name: 'Reading lamp' });

    expect(sentToken()).toBe(expected);
  });
});

// A login ends with requests for the settings and the profile. The app stores the new token only after them.
describe('while Kim’s token is stored, a request for', () => {
  it.each<[string, { send: Send; expected: string }]>([
    [
      'the settings contains Robin’s token during Robin’s login',
      { send: (api) => api.getSettingsFromCloud('robin'), expected: 'Bearer robin' },
    ],
    [
      'the profile contains Robin’s token during Robin’s login',
      { send: (api) => api.profileGet('robin'), expected: 'Bearer robin' },
    ],
    [
      'the settings contains an empty token if Robin’s is empty, so that Robin can’t get Kim’s settings',
      { send: (api) => api.getSettingsFromCloud(''), expected: 'Bearer ' },
    ],
    // This does no harm: the login has already ended, because the cloud refuses to send settings for an empty token.
    [
      'the profile contains Kim’s token if Robin’s is empty',
      { send: (api) => api.profileGet(''), expected: 'Bearer kim' },
    ],
    [
      'the profile contains Kim’s token if nobody else is logging in',
      { send: (api) => api.profileGet(), expected: 'Bearer kim' },
    ],
  ])('%s', async (_, { send, expected }) => {
    await send(createApi());

    expect(sentToken()).toBe(expected);
  });
});

it.each<[string, Send]>([
  ['a login', (api) => api.profileLogin({ email: 'robin@tovra.example', password: 'password' })],
  ['the terms of use', (api) => api.getTermsOfUse()],
  ['a new password', (api) => api.profileRequestPasswordReset('robin@tovra.example')],
])('a request for %s contains no token, even if Kim is logged in', async (_, send) => {
  await send(createApi());

  expect(fakeCloud.requests).toHaveLength(1);
  expect(sentToken()).toBeUndefined();
});

it('the terms of use are requested in the phone’s language', async () => {
  await createApi().getTermsOfUse();

  expect(fakeCloud.requests).toMatchObject([
    { url: 'http://cloud/legal/termsOfUse?locale=de', headers: { 'Accept-Language': 'de' } },
  ]);
});

describe('the code of an air filter, which the user scans', () => {
  it.each([
    ['F100-1', 'http://cloud/c/F100-1'],
    ['../auth/profile?x#y', 'http://cloud/c/..%2Fauth%2Fprofile%3Fx%23y'],
    ['%2e%2e', 'http://cloud/c/%252e%252e'],
  ])('can’t lead to another address: %j', async (code, url) => {
    expect(await createApi().checkFilterCode(code)).toMatchObject({ success: true });

    expect(fakeCloud.requests).toMatchObject([{ url }]);
  });

  // Even when they are encoded, these codes would change the path of the address.
  it.each(['', '.', '..'])('counts as wrong, without a request, if it is %j', async (code) => {
    expect(await createApi().checkFilterCode(code)).toEqual({ success: false });

    expect(fakeCloud.requests).toEqual([]);
  });
});

// The app mustn't take any response for a success. For example, in a hotel's Wi-Fi, a web page may come in place of the
// cloud's response.
it.each([
  ['a web page', '<h1>Welcome to our hotel</h1>'],
  ['an error', '{"statusCode":503,"message":"Back soon"}'],
])('no request succeeds if the response is %s', async (_, response) => {
  letCloudRespond(response);

  expect(await findSuccessful(everyRequest)).toEqual([]);
});

describe('a request that changes something, such as a device’s name,', () => {
  it.each(['{"error":"Too busy"}', '{"success":false}', 'false'])(
    'fails if the cloud responds with %s',
    async (response) => {
      letCloudRespond(response);

      expect(await findSuccessful(changes)).toEqual([]);
    },
  );

  it.each(['OK', '', 'null'])('succeeds if the cloud only responds with "%s"', async (response) => {
    letCloudRespond(response);

    expect(await findSuccessful(changes)).toEqual(Object.keys(changes));
  });
});

describe.each(['OK', '', 'null'])('if the cloud only responds with "%s"', (response) => {
  beforeEach(() => letCloudRespond(response));

  it('a new password counts as accepted', async () => {
    expect(await createApi().profileChangePassword('old', 'new')).toEqual({ success: true });
  });

  it('the user gets the name that they have entered', async () => {
    expect(await createApi().profileEdit({ firstName: 'Kim' })).toEqual({ firstName: 'Kim' });
  });
});

it('the deletion of an account fails if the response is a list', async () => {
  letCloudRespond('[]');

  await expect(createApi().profileDelete()).rejects.toThrow('The cloud did not delete the account');
});

it('a device’s refusal is returned, not thrown', async () => {
  letCloudRespond('{"type":"error","error":"No routine slots left"}');

  expect(await createApi().sendCommand('lamp', {})).toMatchObject({ type: 'error' });
  expect(await createApi().setDeviceState('lamp', { payload: {} })).toMatchObject({ type: 'error' });
});

it('missing values in a weather forecast, which are null, are left out', async () => {
  letCloudRespond(
    '{"data":{"instant":{"details":{"air_temperature":7,"temp_max":null}},"next_1_hours":null}}',
  );

  const { data } = await createApi().getWeatherCondition('52.52', '13.41');

  expect(data).toEqual({ instant: { details: { air_temperature: 7 } } });
});

/** Sends these requests one after the other. Returns the names of those that succeed. */
async function findSuccessful(requests: Record<string, Send>): Promise<string[]> {
  const successful: string[] = [];
  for (const [name, send] of Object.entries(requests)) {
    const outcome = await send(createApi()).catch((error: unknown) => ({ error }));
    // Some requests resolve to an error instead of rejecting.
    if (!(outcome as { error?: unknown } | undefined | null)?.error) successful.push(name);
  }
  return successful;
}

/** Requests that change something. Some clouds confirm them with a single word, or with nothing. */
const changes = {
  updateDevice: (api) => api.updateDevice('cloud-lamp', { name: 'Reading lamp' }),
  sendSettingsToCloud: (api) => api.sendSettingsToCloud({ rooms: [], configuration: {} }),
  addUpdateEffects: (api) => api.addUpdateEffects([]),
  deleteEffects: (api) => api.deleteEffects([143]),
  saveAutomation: (api) => api.saveAutomation([]),
  profileEdit: (api) => api.profileEdit({ firstName: 'Kim' }),
  profileChangePassword: (api) => api.profileChangePassword('old password', 'new password'),
  profileRequestPasswordReset: (api) => api.profileRequestPasswordReset('kim@tovra.example'),
  profileDelete: (api) => api.profileDelete(),
  unlinkAlexa: (api) => api.unlinkAlexa(),
} satisfies Partial<Record<keyof CloudApi, Send>>;

/** Requests that connections to devices send. */
const requestsToDevice = {
  sendRestCommand: (api) => api.sendRestCommand('cloud-lamp', { path: 'system/info', method: 'GET' }),
  getDeviceInfo: (api) => api.getDeviceInfo('cloud-lamp'),
  getDeviceState: (api) => api.getDeviceState('cloud-lamp'),
  getDevicePing: (api) => api.getDevicePing('cloud-lamp'),
  updateFW: (api) => api.updateFW('cloud-lamp', { url: 'http://cloud/image' }),
  setDeviceState: (api) => api.setDeviceState('cloud-lamp', { payload: { status: 'on' } }),
  sendCommand: (api) => api.sendCommand('cloud-lamp', { type: 'ping' }),
} satisfies Partial<Record<keyof CloudApi, Send>>;

/** All requests that the app can send to the cloud. */
const everyRequest = {
  ...changes,
  ...requestsToDevice,
  setDeviceGroupState: (api) => api.setDeviceGroupState([]),
  sendGroupCommand: (api) => api.sendGroupCommand([]),
  async sendBatchCommand(api) {
    const answer = await api.sendBatchCommand([]);
    if (answer === undefined) throw new Error('The commands did not get through');
  },
  getSettingsFromCloud: (api) => api.getSettingsFromCloud(),
  getEffects: (api) => api.getEffects(),
  saveEffects: (api) => api.saveEffects([]),
  addUpdateEffectsWithoutThirdParty: (api) => api.addUpdateEffectsWithoutThirdParty([]),
  runAutomation: (api) => api.runAutomation({ id: 'evening' }),
  getWeatherCondition: (api) => api.getWeatherCondition('52.52', '13.41'),
  getAirQuality: (api) => api.getAirQuality('52.52', '13.41'),
  checkFilterCode: (api) => api.checkFilterCode('F10001-7K2M'),
  createRelationWithFilterCodeAndLocalDeviceId: (api) =>
    api.createRelationWithFilterCodeAndLocalDeviceId('F10001-7K2M', 'purifier'),
  getAlexaLinkingUrls: (api) => api.getAlexaLinkingUrls(),
  getAlexaLinkingStatus: (api) => api.getAlexaLinkingStatus(),
  getAlexaLinkingCode: (api) => api.getAlexaLinkingCode(),
  loginWithAlexa: (api) => api.loginWithAlexa({ code: 'code', state: 'state' }),
  getTermsOfUse: (api) => api.getTermsOfUse(),
  getPrivacyPolicy: (api) => api.getPrivacyPolicy(),
  profileLogin: (api) => api.profileLogin({ email: 'kim@tovra.example', password: 'password' }),
  profileRegister: (api) =>
    api.profileRegister({
      email: 'kim@tovra.example',
      password: 'password',
      firstName: 'Kim',
      lastName: '',
      locale: 'en',
      acceptedDataPrivacyPolicyVersion: '2020-08-25',
      acceptedTermsOfUseVersion: '2020-08-25',
    }),
  profileGet: (api) => api.profileGet(),
  profileRequestConfirmationEmail: (api) => api.profileRequestConfirmationEmail(),
  registerPushToken: (api) => api.registerPushToken({ subscriptionId: '1' }),
  deletePushToken: (api) => api.deletePushToken({ subscriptionId: '1' }),
} satisfies Record<keyof CloudApi, Send>;
