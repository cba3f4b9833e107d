import { beforeEach, describe, expect, it, vi } from 'vitest';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import * as locale from '#/i18n/locale';
import type { CloudApi } from './createCloudApi';
import { createTestApi, requestsToDevice, type Send } from './testing/cloudRequests';

vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));

beforeEach(fakeCloud.reset);

it('the terms of use are requested in the phone’s language', async () => {
  const api = createTestApi();
  vi.spyOn(locale, 'getLocale').mockResolvedValue('de');
  fakeCloud.respond.mockResolvedValue({ body: { version: '1', content: 'Terms' } });

  await api.getTermsOfUse();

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
    fakeCloud.respond.mockResolvedValue({ body: { success: true } });
    expect(await createTestApi().checkFilterCode(code)).toMatchObject({ success: true });

    expect(fakeCloud.requests).toMatchObject([{ url }]);
  });

  // Even when they are encoded, these codes would change the path of the address.
  it.each(['', '.', '..'])('counts as wrong, without a request, if it is %j', async (code) => {
    expect(await createTestApi().checkFilterCode(code)).toEqual({ success: false });

    expect(fakeCloud.requests).toEqual([]);
  });
});

// The app mustn't take any response for a success. For example, in a hotel's Wi-Fi, a web page may come in place of the
// cloud's response.
it.each([
  ['a web page', '<h1>Welcome to our hotel</h1>'],
  ['an error', '{"statusCode":503,"message":"Back soon"}'],
])('no request succeeds if the response is %s', async (_, response) => {
  fakeCloud.respond.mockResolvedValue({ body: response });

  const { successful } = await sendEach(everyRequest);

  expect(successful).toEqual([]);
});

describe('a request that changes something, such as a device’s name,', () => {
  it.each(['{"error":"Too busy"}', '{"success":false}', 'false'])(
    'fails if the cloud responds with %s',
    async (response) => {
      fakeCloud.respond.mockResolvedValue({ body: response });

      const { successful } = await sendEach(changes);

      expect(successful).toEqual([]);
    },
  );

  it.each(['OK', '', 'null'])('succeeds if the cloud only responds with "%s"', async (response) => {
    fakeCloud.respond.mockResolvedValue({ body: response });

    const { errors } = await sendEach(changes);

    expect(errors).toEqual({});
  });
});

describe('if the cloud only responds with "OK"', () => {
  beforeEach(() => void fakeCloud.respond.mockResolvedValue({ body: 'OK' }));

  it('a new password counts as accepted', async () => {
    expect(await createTestApi().profileChangePassword('old', 'new')).toEqual({ success: true });
  });

  it('the user gets the name that they have entered', async () => {
    expect(await createTestApi().profileEdit({ firstName: 'Kim' })).toEqual({ firstName: 'Kim' });
  });
});

it('the deletion of an account fails if the response is a list', async () => {
  fakeCloud.respond.mockResolvedValue({ body: '[]' });

  await expect(createTestApi().profileDelete()).rejects.toThrow('The cloud did not delete the account');
});

it('a device’s refusal is returned, not thrown', async () => {
  fakeCloud.respond.mockResolvedValue({ body: '{"type":"error","error":"No routine slots left"}' });

  expect(await createTestApi().sendCommand('lamp', {})).toMatchObject({ type: 'error' });
  expect(await createTestApi().setDeviceState('lamp', { payload: {} })).toMatchObject({ type: 'error' });
});

it('missing values in a weather forecast, which are null, are left out', async () => {
  fakeCloud.respond.mockResolvedValue({
    body: '{"data":{"instant":{"details":{"air_temperature":7,"temp_max":null}},"next_1_hours":null}}',
  });

  const { data } = await createTestApi().getWeatherCondition('52.52', '13.41');

  expect(data).toEqual({ instant: { details: { air_temperature: 7 } } });
});

/** Sends these requests one after the other. Returns the names of those that succeed, and the errors of the others. */
async function sendEach(requests: Record<string, Send>) {
  const successful: string[] = [];
  const errors: Record<string, unknown> = {};
  for (const [name, send] of Object.entries(requests)) {
    const outcome = await send(createTestApi()).catch((error: unknown) => ({ error }));
    // Some requests resolve to an error instead of rejecting.
    const error = (outcome as { error?: unknown } | undefined | null)?.error;
    if (error) errors[name] = error;
    else successful.push(name);
  }
  return { successful, errors };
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

/** All requests that the app can send to the cloud. */
const everyRequest = {
  ...changes,
  ...requestsToDevice,
  setDeviceGroupState: (api) => api.setDeviceGroupState([]),
  sendGroupCommand: (api) => api.sendGroupCommand([]),
  // Resolves to undefined if it fails.
  sendBatchCommand: async (api) => (await api.sendBatchCommand([])) ?? { error: 'no answer' },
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
