import type { CloudApi } from '../createCloudApi';

export type Send = (api: CloudApi) => Promise<unknown>;

/*
 * A new request belongs in one of these three tables. Tests find out whether a request counts a wrong response as a
 * success, and whose token it contains.
 */

/** Requests that connections to devices send. They are for the home of the user who has connected the device. */
export const requestsToDevice = {
  sendRestCommand: (api) => api.sendRestCommand('cloud-lamp', { path: 'system/info', method: 'GET' }),
  getDeviceInfo: (api) => api.getDeviceInfo('cloud-lamp'),
  getDeviceState: (api) => api.getDeviceState('cloud-lamp'),
  getDevicePing: (api) => api.getDevicePing('cloud-lamp'),
  updateFW: (api) => api.updateFW('cloud-lamp', { url: 'http://cloud/image' }),
  setDeviceState: (api) => api.setDeviceState('cloud-lamp', { payload: { status: 'on' } }),
  sendCommand: (api) => api.sendCommand('cloud-lamp', { type: 'ping' }),
} satisfies Partial<Record<keyof CloudApi, Send>>;

/** Requests that change something. Some clouds confirm them with a single word, or with nothing. */
export const changes = {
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

/** All requests that the app can send to the cloud: those above, and those that return something else. */
export const everyRequest = {
  ...changes,
  ...requestsToDevice,
  setDeviceGroupState: (api) => api.setDeviceGroupState([]),
  sendGroupCommand: (api) => api.sendGroupCommand([]),
  sendBatchCommand: (api) => api.sendBatchCommand([]),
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
