import { addTrace } from '#/core/logging/trace';
import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceById } from '#/devices/devicesSlice';
import type { CloudFallbackApi } from './cloudDeviceApi';

/**
 * Tries once to send a message through the cloud, after it couldn't be delivered at home. Resolves to the answer, or to
 * undefined if there is none.
 */
export async function sendOverCloud<K extends keyof CloudFallbackApi>(
  traceTag: string,
  api: CloudFallbackApi | undefined,
  device: DeviceRecord,
  operation: K,
  body: Parameters<CloudFallbackApi[K]>[1],
): Promise<unknown> {
  const { name: deviceName, localDeviceId } = device;
  addTrace(traceTag, {
    title: `Fallback: sending command over${operation}`,
    data: { deviceName, localDeviceId },
  });
  // The device may have been registered after the client was created.
  const { cloudDeviceId } = getDeviceById(localDeviceId)(getState()) ?? device;
  if (!cloudDeviceId || !api) return undefined;
  const send = api[operation] as (id: string, body: unknown) => Promise<unknown>;
  return send(cloudDeviceId, body).catch(() => undefined);
}
