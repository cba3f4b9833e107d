import type { SimulatedDevice } from '../devices/simulatedDevice.ts';

/**
 * Creates the part of an automation that belongs to a device. In a trigger or condition, `state` is what
 * the device must have reached. In an action, it is what the device gets.
 */
export function createDeviceService({ record }: SimulatedDevice, state: Record<string, unknown>) {
  const { localDeviceId, cloudDeviceId, productId } = record;
  return { entityInfo: [{ localDeviceId, cloudDeviceId, productId }], service: { state } };
}
