import type { DeviceRecord } from '#/devices/devicesSlice';
import type { DeviceMessage } from '../messages/deviceMessage';
import type { RequestConfig } from '../messages/requestConfig';
import type { Outcome } from './deviceClient';

/** A request to a REST path that differs between products. */
export interface DedicatedRead {
  device: DeviceRecord;
  ipAddress: string;
  options: Pick<RequestConfig, 'path'>;
}

export interface DedicatedWrite extends DedicatedRead {
  message: DeviceMessage | Uint8Array;
}

export interface LocalRestApi {
  /** By default, `command` is a plain request for the state. Some devices need a request with an action. */
  getDeviceStateLocal(accessToken: string, ipAddress: string, command?: DeviceMessage): Promise<unknown>;
  getDeviceSystemInfoLegacy(accessToken: string, ipAddress: string): Promise<Outcome>;
  getDevicePingLocal(accessToken: string, ipAddress: string): Promise<unknown>;
  updateFirmwareViaREST(accessToken: string, ipAddress: string, imageUrl: string): Promise<Outcome>;
  sendCommandLocal(accessToken: string, ipAddress: string, command: DeviceMessage): Promise<unknown>;
  sendCommandToDedicatedEndpoint(request: DedicatedWrite): Promise<unknown>;
  readDataFromDedicatedEndpoint(request: DedicatedRead): Promise<unknown>;
}
