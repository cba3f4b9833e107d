import { type JsonRequest, requestJson } from '#/core/requests/request';
import { connectionTimes } from '../connectionTimes';

const LOCAL_REST_PORT = 3333;

const ipv4 = /^\d{1,3}(\.\d{1,3}){3}$/;

/** Other devices, and the cloud, tell the address: anything but one must not lead the token elsewhere. */
export function createLocalRestUrl(address: string, path: string): string {
  if (!ipv4.test(address)) throw new Error('This is no address of a device');
  return `http://${address}:${LOCAL_REST_PORT}/api/v1/${path}`;
}

type Headers = Record<string, string>;

/** Devices take the bare token, without a scheme word. */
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
  /** 0 counts as not given. */
  timeout?: number;
}

/** One exchange with a device; answers the body. */
export async function requestDevice({
  ipAddress,
  path,
  timeout,
  ...request
}: DeviceRequest): Promise<unknown> {
  const url = createLocalRestUrl(ipAddress, path);
  const answer = await requestJson({ ...request, url, timeout: timeout || connectionTimes.localRequest });
  return answer.data;
}

interface DeviceCommand extends Omit<DeviceRequest, 'method' | 'path' | 'body'> {
  command: Record<string, unknown>;
}

export const sendDeviceCommand = ({ command, ...request }: DeviceCommand): Promise<unknown> =>
  requestDevice({ ...request, method: 'PUT', path: 'system/command', body: { command } });

/** The time of sending, whatever time the command held before. */
export const stamped = (command: Record<string, unknown>): Record<string, unknown> => ({
  ...command,
  ts: Date.now(),
});
