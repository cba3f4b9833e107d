import type { SimulatedDevice } from './simulatedDevice.ts';

/** How a device introduces itself to a phone. */
export const identOf = ({ deviceId, productId, firmwareVersion, record }: SimulatedDevice) => ({
  unit_id: deviceId,
  product_id: productId,
  manufacturer_id: record.manufacturerId,
  hw_version: record.hardwareRevision,
  fw_version: firmwareVersion,
});

/** A device without an owner also names its firmware's build. */
export const fullIdentOf = (device: SimulatedDevice) => ({
  ...identOf(device),
  fw_build: device.firmwareVersion.replace(/^.*\./, ''),
});
