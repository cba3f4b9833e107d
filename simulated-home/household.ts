import { createHash, randomBytes, randomUUID } from 'node:crypto';
import { findProduct } from './devices/products.ts';
import { type DeviceRecord, type DeviceRef, HOME_WIFI, type Household } from './householdRecords.ts';
import { type HomeTimeZone, readMachineTimeZone } from './timezone.ts';

/**
 * The name, product, hardware revision and firmware of each device. First-generation devices (revision 1) connect to
 * phones instead of the other way round.
 */
const DEVICES = [
  ['Kitchen lamp', '@tovra.lighting.cw-ww.e27', '1', 'V1.1.1.105'],
  ['Dining lamp', '@tovra.lighting.cw-ww.gu10', '2', 'V1.1.1.210'],
  ['Sofa lamp', '@tovra.lighting.rgb-cw-ww.e27', '3', 'V1.1.1.310'],
  ['Bedside lamp', '@tovra.lighting.rgb-cw-ww.e14', '3', 'V1.1.1.310'],
  ['Shelf strip', '@tovra.lighting.tr-vqmx5.rgbcw', '3', 'V1.0.0.42'],
  ['Vanteri shield', '@pmr.vanteri.black.ledshield.rgb', '2', 'V1.1.1.1305'],
  ['Air purifier', '@tovra.cleaning.airpurifier1', '3', 'V1.0.0.88'],
  ['Robot vacuum', '@tovra.cleaning.zr2', '2', 'V1.1.1.680'],
] as const;

type Name = (typeof DEVICES)[number][0];

const ROOMS: [name: string, icon: string, devices: Name[]][] = [
  ['Kitchen', 'room_kitchen', ['Kitchen lamp', 'Dining lamp']],
  ['Living room', 'room_living_room', ['Sofa lamp', 'Shelf strip', 'Vanteri shield']],
  ['Bedroom', 'room_bedroom', ['Bedside lamp', 'Air purifier']],
];

const GROUPS: [name: string, devices: Name[]][] = [
  ['Evening light', ['Kitchen lamp', 'Sofa lamp', 'Bedside lamp']],
];

export type NewDevice = Pick<DeviceRecord, 'name' | 'productId' | 'hardwareRevision' | 'firmwareVersion'>;

/**
 * Creates the record of a device that has just been set up. Its id is derived from the subnet, so that two homes on one
 * machine don't answer each other's phones. The key and the token are random.
 */
export function createRecord(
  deviceSubnet: string,
  device: NewDevice,
  timeZone = readMachineTimeZone(),
): DeviceRecord {
  const { name, productId, hardwareRevision } = device;
  const now = Date.now();
  return {
    ...device,
    localDeviceId: createHash('sha256').update(`${deviceSubnet} ${name}`).digest('hex').slice(0, 12),
    cloudDeviceId: randomUUID(),
    manufacturerId: findProduct(productId).manufacturerId,
    aesKey: randomBytes(16).toString('hex'),
    accessToken: randomBytes(10).toString('hex'),
    openSlotCount: Number(hardwareRevision) >= 3 ? 12 : 16,
    slotTrackStatus: 'device',
    onboardingComplete: true,
    createdAt: now,
    updatedAt: now,
    ssid: HOME_WIFI,
    ...timeZone,
    state: {},
  };
}

const newDevices: readonly NewDevice[] = DEVICES.map(
  ([name, productId, hardwareRevision, firmwareVersion]) => ({
    name,
    productId,
    hardwareRevision,
    firmwareVersion,
  }),
);

/** Returns the demo devices that are missing from a stored household. */
export const missingDevices = ({ devices }: Household): NewDevice[] =>
  newDevices.filter(({ name }) => !devices.some((device) => device.name === name));

/** Creates the demo household, by default in this machine's time zone. */
export function createHousehold(deviceSubnet: string, timeZone?: HomeTimeZone): Household {
  const devices = newDevices.map((device) => createRecord(deviceSubnet, device, timeZone));
  const refer = (names: Name[]): DeviceRef[] =>
    names.map((name) => {
      const { localDeviceId, cloudDeviceId, productId } = devices.find((device) => device.name === name)!;
      return { localDeviceId, cloudDeviceId, productId };
    });
  return {
    devices,
    rooms: ROOMS.map(([name, icon, members]) => ({
      id: randomUUID(),
      name,
      icon,
      type: 'room',
      devices: refer(members),
    })),
    deviceGroups: GROUPS.map(([name, members]) => ({
      id: randomUUID(),
      name,
      type: 'group',
      devices: refer(members),
    })),
  };
}
