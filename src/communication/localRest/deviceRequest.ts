import { type JsonRequest, requestJson } from '#/core/requests/request';
import { connectionTimeouts } from '../connectionTimeouts';

const LOCAL_REST_PORT = 3333;

const ipv4 = /^\d{1,3}(\.\d{1,3}){3}$/;

/**
 * Throws if the address isn't an IPv4 address. Addresses come from other devices or from the cloud, and a host name,
 * for example, could send the device's token to another host.
 */
export function createLocalRestUrl(address: string, path: string): string {
  if (!ipv4.test(address)) throw new Error(`"${address}" is not the IP address of a device`);
  return `http://${address}:${LOCAL_REST_PORT}/api/v1/${path}`;
}

type Headers = Record<string, string>;

/** Devices expect the token alone, without a scheme such as "Bearer". */
export const createBasicHeaders = (accessToken: string): Headers => ({
  'Content-Type': 'application/json',
  Authorization: accessToken,
});

export const createLocalAPIHeaders = (
  accessToken: string,
  requestId: string = crypto.randomUUID(),
): Headers => ({
  ...createBasicHeaders(accessToken),
  'X-Request-Id': requestId,
});

export const createLocalRestAPIHeaders = (accessToken: string): Headers => ({
  ...createBasicHeaders(accessToken),
  'User-Agent': 'Marvo',
});

interface DeviceRequest extends Pick<JsonRequest, 'method' | 'headers' | 'body'> {
  ipAddress: string;
  path: string;
  /** In milliseconds. 0 means the default timeout. */
  timeout?: number;
}

/** Returns the body of the response. */
export async function requestDevice({
  ipAddress,
  path,
  timeout,
  ...request
}: DeviceRequest): Promise<unknown> {
  const url = createLocalRestUrl(ipAddress, path);
  const answer = await requestJson({ ...request, url, timeout: timeout || connectionTimeouts.localRequest });
  return answer.data;
}

interface DeviceCommand extends Omit<DeviceRequest, 'method' | 'path' | 'body'> {
  command: Record<string, unknown>;
}

export const sendDeviceCommand = ({ command, ...request }: DeviceCommand): Promise<unknown> =>
  requestDevice({ ...request, method: 'PUT', path: 'system/command', body: { command } });

export const stamped = (command: Record<string, unknown>): Record<string, unknown> => ({
  ...command,
  ts: Date.now(),
});
