import type { CloudApi } from '../api/createCloudApi';

/** The requests that connections to devices send, by the name of their operation. */
export const requestsToDevice = {
  sendRestCommand: (api) => api.sendRestCommand('cloud-lamp', { path: 'system/info', method: 'GET' }),
  getDeviceInfo: (api) => api.getDeviceInfo('cloud-lamp'),
  getDeviceState: (api) => api.getDeviceState('cloud-lamp'),
  getDevicePing: (api) => api.getDevicePing('cloud-lamp'),
  updateFW: (api) => api.updateFW('cloud-lamp', { url: 'http://cloud/image' }),
  setDeviceState: (api) => api.setDeviceState('cloud-lamp', { payload: { status: 'on' } }),
  sendCommand: (api) => api.sendCommand('cloud-lamp', { type: 'ping' }),
} satisfies Partial<Record<keyof CloudApi, (api: CloudApi) => Promise<unknown>>>;
