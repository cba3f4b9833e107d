/** How rooms, groups and automations refer to a device. */
export interface DeviceRef {
  localDeviceId: string;
  /** Missing until the cloud knows the device. */
  cloudDeviceId?: string;
  productId: string;
}

export const toDeviceRef = ({ localDeviceId, productId, cloudDeviceId }: DeviceRef): DeviceRef => ({
  localDeviceId,
  productId,
  ...(cloudDeviceId && { cloudDeviceId }),
});

/** Returns the local device ids of all members without duplicates, in order of first appearance. */
export const memberIds = (owners: readonly { devices: readonly DeviceRef[] }[]): string[] => [
  ...new Set(owners.flatMap((owner) => owner.devices.map((device) => device.localDeviceId))),
];

export const holdsDevice = (owner: { devices: readonly DeviceRef[] }, localDeviceId: string): boolean =>
  owner.devices.some((device) => device.localDeviceId === localDeviceId);
