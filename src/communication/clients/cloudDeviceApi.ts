import type { DeviceMessage } from '../messages/deviceMessage';
import type { RequestConfig } from '../messages/requestConfig';
import type { Outcome } from './deviceClient';

/** The cloud's operations for messages that a link at home couldn't deliver. */
export interface CloudFallbackApi {
  sendCommand(cloudDeviceId: string, command: DeviceMessage): Promise<unknown>;
  setDeviceState(cloudDeviceId: string, body: { payload: DeviceMessage }): Promise<unknown>;
}

export interface CloudDeviceApi extends CloudFallbackApi {
  getDeviceState(cloudDeviceId: string): Promise<Outcome>;
  getDevicePing(cloudDeviceId: string): Promise<Outcome>;
  getDeviceInfo(cloudDeviceId: string): Promise<Outcome>;
  updateFW(cloudDeviceId: string, body: { url: string }): Promise<Outcome>;
  /** Sends a request to one of the device's own paths, through the cloud. */
  sendRestCommand(cloudDeviceId: string, request: RequestConfig & { data?: unknown }): Promise<unknown>;
}
