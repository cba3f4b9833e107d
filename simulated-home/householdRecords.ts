import type { HomeTimeZone } from './timezone.ts';

export interface DeviceRef {
  localDeviceId: string;
  cloudDeviceId: string;
  productId: string;
}

/** A device as the app receives it in the account's settings document. */
export interface DeviceRecord extends DeviceRef, HomeTimeZone {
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

/** The demo account's home. The account's settings document is created from it. */
export interface Household {
  devices: DeviceRecord[];
  rooms: Room[];
  deviceGroups: DeviceGroup[];
}

export const HOME_WIFI = 'Home';
