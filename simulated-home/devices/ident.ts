import type { DeviceRecord } from '../householdRecords.ts';

export interface IdentifiedDevice {
  readonly deviceId: string;
  readonly productId: string;
  readonly firmwareVersion: string;
  readonly record: DeviceRecord;
}

/** How a device introduces itself to a phone. */
export const identOf = ({ deviceId, productId, firmwareVersion, record }: IdentifiedDevice) => ({
  unit_id: deviceId,
  product_id: productId,
  manufacturer_id: record.manufacturerId,
  hw_version: record.hardwareRevision,
  fw_version: firmwareVersion,
});

/** A device without an owner also names its firmware's build. */
export const fullIdentOf = (device: IdentifiedDevice) => ({
  ...identOf(device),
  fw_build: device.firmwareVersion.replace(/^.*\./, ''),
});
