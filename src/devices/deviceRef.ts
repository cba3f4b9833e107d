/** How rooms, groups and automations name a device. */
export interface DeviceRef {
  localDeviceId: string;
  /** Absent while the cloud does not know the device yet. */
  cloudDeviceId?: string;
  productId: string;
}

export const toDeviceRef = ({ localDeviceId, productId, cloudDeviceId }: DeviceRef): DeviceRef => ({
  localDeviceId,
  productId,
  ...(cloudDeviceId && { cloudDeviceId }),
});

/** The distinct local device ids of all members, in order of first appearance. */
export const memberIds = (owners: readonly { devices: readonly DeviceRef[] }[]): string[] => [
  ...new Set(owners.flatMap((owner) => owner.devices.map((device) => device.localDeviceId))),
];

export const holdsDevice = (owner: { devices: readonly DeviceRef[] }, localDeviceId: string): boolean =>
  owner.devices.some((device) => device.localDeviceId === localDeviceId);
