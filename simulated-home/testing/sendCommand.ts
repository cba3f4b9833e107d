import type { SimulatedDevice } from '../devices/simulatedDevice.ts';

export interface DeviceAnswer {
  /** The status of the HTTP response. */
  status: number;
  body: Record<string, unknown>;
}

/** Sends a command to a newer device, like a phone at home. By default, with the device's own access token. */
export async function sendCommand(
  device: SimulatedDevice,
  command: object,
  { accessToken = device.record.accessToken, signal }: { accessToken?: string; signal?: AbortSignal } = {},
): Promise<DeviceAnswer> {
  const answer = await fetch(`http://${device.address}:3333/api/v1/system/command`, {
    method: 'PUT',
    headers: { Authorization: accessToken },
    body: JSON.stringify({ command }),
    signal,
  });
  return { status: answer.status, body: (await answer.json()) as Record<string, unknown> };
}
