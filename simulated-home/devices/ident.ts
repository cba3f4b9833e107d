import type { DeviceRecord } from '../householdRecords.ts';

export interface IdentifiedDevice {
  readonly deviceId: string;
  readonly productId: string;
  readonly firmwareVersion: string;
  readonly record: DeviceRecord;
}

/** Returns the data with which a device identifies itself to a phone. */
export const identOf = ({ deviceId, productId, firmwareVersion, record }: IdentifiedDevice) => ({
  unit_id: deviceId,
  product_id: productId,
  manufacturer_id: record.manufacturerId,
  hw_version: record.hardwareRevision,
  fw_version: firmwareVersion,
});

/** Returns the data with which a device that isn't set up identifies itself, including the firmware's build number. */
export const fullIdentOf = (device: IdentifiedDevice) => ({
  ...identOf(device),
  fw_build: device.firmwareVersion.replace(/^.*\./, ''),
});
