import type { SimulatedDevice } from '../devices/simulatedDevice.ts';

export interface DeviceAnswer {
  /** The status of the HTTP response. */
  status: number;
  body: Record<string, unknown>;
}

interface RequestOptions {
  /** By default, the device's own access token. */
  accessToken?: string;
  signal?: AbortSignal;
}

/** Sends a newer device an HTTP request such as "GET /api/v1/device/settings", like a phone at home. */
export async function sendRequest(
  { address, record }: SimulatedDevice,
  what: string,
  body?: object,
  { accessToken = record.accessToken, signal }: RequestOptions = {},
): Promise<DeviceAnswer> {
  const [method, path] = what.split(' ');
  const answer = await fetch(`http://${address}:3333${path}`, {
    method,
    headers: { Authorization: accessToken },
    body: JSON.stringify(body),
    signal,
  });
  return { status: answer.status, body: (await answer.json()) as Record<string, unknown> };
}

/** Sends a newer device a command, such as `{ type: 'ping' }`. */
export const sendCommand = (device: SimulatedDevice, command: object, options?: RequestOptions) =>
  sendRequest(device, 'PUT /api/v1/system/command', { command }, options);
