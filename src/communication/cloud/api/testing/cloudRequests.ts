import { onTestFinished, vi } from 'vitest';
import * as environment from '#/core/environment';
import * as locale from '#/i18n/locale';
import { cloudHealthCheck } from '../cloudHealthCheck';
import { type CloudApi, createCloudApi } from '../createCloudApi';

/** Creates the API of an English phone. It keeps the token of the user who is logged in at this moment. */
export function createTestApi(readAccountToken = () => 'token'): CloudApi {
  vi.spyOn(environment, 'getApiEndpoint').mockResolvedValue('http://cloud');
  vi.spyOn(locale, 'getLocale').mockResolvedValue('en');
  onTestFinished(() => cloudHealthCheck.stop()); // a request that fails starts it
  return createCloudApi({
    boundToken: readAccountToken(),
    readAccountToken,
    show: () => {},
    handleLogout: () => {},
  });
}

export type Send = (api: CloudApi) => Promise<unknown>;

/** The requests that connections to devices send, by the name of their operation. */
export const requestsToDevice = {
  sendRestCommand: (api) => api.sendRestCommand('cloud-lamp', { path: 'system/info', method: 'GET' }),
  getDeviceInfo: (api) => api.getDeviceInfo('cloud-lamp'),
  getDeviceState: (api) => api.getDeviceState('cloud-lamp'),
  getDevicePing: (api) => api.getDevicePing('cloud-lamp'),
  updateFW: (api) => api.updateFW('cloud-lamp', { url: 'http://cloud/image' }),
  setDeviceState: (api) => api.setDeviceState('cloud-lamp', { payload: { status: 'on' } }),
  sendCommand: (api) => api.sendCommand('cloud-lamp', { type: 'ping' }),
} satisfies Partial<Record<keyof CloudApi, Send>>;
