/** A member of a room or group. */
export interface DeviceRef {
  localDeviceId: string;
  cloudDeviceId: string;
  productId: string;
}

/** A device as the app keeps it; the account's settings document hands these records to the app. */
export interface DeviceRecord extends DeviceRef {
  name: string;
  manufacturerId: string;
  hardwareRevision: string;
  firmwareVersion: string;
  /** 32 hexadecimal digits. */
  aesKey: string;
  /** 20 hexadecimal digits. */
  accessToken: string;
  openSlotCount: number;
  slotTrackStatus: 'device' | 'local';
  onboardingComplete: boolean;
  createdAt: number;
  updatedAt: number;
  ssid: string;
  /** How the clocks go where it is, in POSIX form. */
  timezone: string;
  state: Record<string, never>;
}

export interface Room {
  id: string;
  name: string;
  icon: string;
  type: 'room';
  devices: DeviceRef[];
}

export interface DeviceGroup {
  id: string;
  name: string;
  type: 'group';
  devices: DeviceRef[];
}

/** The set-up home that the demo account owns: what its settings document starts with. */
export interface Household {
  devices: DeviceRecord[];
  rooms: Room[];
  deviceGroups: DeviceGroup[];
}

/** The name of the home's Wi-Fi network. */
export const HOME_WIFI = 'Home';
