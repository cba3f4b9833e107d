import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import * as environment from '#/core/environment';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import * as locale from '#/i18n/locale';
import { requestsToDevice } from '../testing/requestsToDevice';
import { cloudHealthCheck } from './cloudHealthCheck';
import { type CloudApi, createCloudApi } from './createCloudApi';

vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));
vi.spyOn(environment, 'getApiEndpoint').mockResolvedValue('http://cloud');
vi.spyOn(locale, 'getLocale').mockResolvedValue('de'); // the phone's language

type Send = (api: CloudApi) => Promise<unknown>;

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

const createApi = () =>
  createCloudApi({
    boundToken: 'token',
    readAccountToken: () => 'token',
    show: () => {},
    handleLogout: () => {},
  });
const letCloudRespond = (body: unknown) => fakeCloud.respond.mockResolvedValue({ body });

beforeEach(fakeCloud.reset);
afterEach(() => cloudHealthCheck.stop());

it('the terms of use are requested in the phone’s language', async () => {
  letCloudRespond({ version: '1', content: 'Terms' });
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
    letCloudRespond({ success: true });
    expect(await createApi().checkFilterCode(code)).toMatchObject({ success: true });

    expect(fakeCloud.requests).toMatchObject([{ url }]);
  });

  // Even when they are encoded, these codes would change the path of the address.
  it.each(['', '.', '..'])('counts as wrong, without a request, if it is %j', async (code) => {
    expect(await createApi().checkFilterCode(code)).toEqual({ success: false });

    expect(fakeCloud.requests).toEqual([]);
  });
});

/** Sends these requests one after the other. Returns the names of those that succeed, and the errors of the others. */
async function sendEach(requests: Record<string, Send>) {
  const successful: string[] = [];
  const errors: Record<string, unknown> = {};
  for (const [name, send] of Object.entries(requests)) {
    const outcome = await send(createApi()).catch((error: unknown) => ({ error }));
    // Some requests resolve to an error instead of rejecting.
    const error = (outcome as { error?: unknown } | undefined | null)?.error;
    if (error) errors[name] = error;
    else successful.push(name);
  }
  return { successful, errors };
}

// The app mustn't take any response for a success. For example, in a hotel's Wi-Fi, a web page may come in place of the
// cloud's response.
it.each([
  ['a web page', '<h1>Welcome to our hotel</h1>'],
  ['an error', '{"statusCode":503,"message":"Back soon"}'],
])('no request succeeds if the response is %s', async (_, response) => {
  letCloudRespond(response);

  const { successful } = await sendEach(everyRequest);

  expect(successful).toEqual([]);
});

describe('a request that changes something, such as a device’s name,', () => {
  it.each(['{"error":"Too busy"}', '{"success":false}', 'false'])(
    'fails if the cloud responds with %s',
    async (response) => {
      letCloudRespond(response);

      const { successful } = await sendEach(changes);

      expect(successful).toEqual([]);
    },
  );

  it.each(['OK', '', 'null'])('succeeds if the cloud only responds with "%s"', async (response) => {
    letCloudRespond(response);

    const { errors } = await sendEach(changes);

    expect(errors).toEqual({});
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
