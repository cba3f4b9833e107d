import { addTrace } from '#/core/logging/trace';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { CloudFallbackApi } from './cloudDeviceApi';

/**
 * The last road for what could not be delivered at home: a message that fails here as well is lost.
 * Completes with the answer, if there is any.
 */
export async function sendOverCloud<K extends keyof CloudFallbackApi>(
  traceTag: string,
  api: CloudFallbackApi | undefined,
  { name: deviceName, localDeviceId, cloudDeviceId }: DeviceRecord,
  operation: K,
  body: Parameters<CloudFallbackApi[K]>[1],
): Promise<unknown> {
  addTrace(traceTag, {
    title: `Fallback: sending command over${operation}`,
    data: { deviceName, localDeviceId },
  });
  if (!cloudDeviceId || !api) return undefined;
  const send = api[operation] as (id: string, body: unknown) => Promise<unknown>;
  return send(cloudDeviceId, body).catch(() => undefined);
}
