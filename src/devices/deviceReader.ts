import { z } from 'zod';
import type { DeviceRecord } from './devicesSlice';
import {
  createRecordReader,
  fields,
  flag,
  id,
  listOf,
  number,
  optional,
  required,
  text,
} from './recordReader';

const fade = z.looseObject({ in: number, out: number });

export const readDevice = createRecordReader<DeviceRecord>({
  localDeviceId: required(id),
  /** Empty until the device has reported its product. */
  productId: required(text.default('')),
  cloudDeviceId: optional(text),
  name: optional(text),
  manufacturerId: optional(text),
  hardwareRevision: optional(text),
  firmwareVersion: optional(text),
  onboardingComplete: optional(flag),
  onBoardingError: optional(text),
  createdAt: optional(number),
  updatedAt: optional(number),
  ssid: optional(text),
  timezone: optional(text),
  timeZoneName: optional(text),
  accessToken: optional(text),
  aesKey: optional(text),

  openSlotCount: optional(number),
  slotTrackStatus: optional(text),
  routineInfoList: optional(listOf(z.object({ id: number }))),
  routineInfoUpdatedAt: optional(number),
  routinesRequireUpdate: optional(listOf(number)),
  routinesRequireUpdateSince: optional(number),
  clockLag: optional(number),

  updateState: optional(text),
  updateTarget: optional(text),
  firmwareUpdateTargetVersion: optional(text),
  mcuFirmwareUpdateTargetVersion: optional(text),
  mcuFirmwareVersion: optional(text),
  firmwareUpdateStartTimestamp: optional(number),
  firmwareUpdateRunningUntil: optional(number),
  firmwareUpdateFailTimestamp: optional(number),
  firmwareUpdateTriedVersion: optional(text),

  state: optional(fields),
  reminders: optional(z.record(z.string(), z.looseObject({ checked: flag }))),
  fade: optional(fade),
  skin: optional(text),
  isWifiSignalStrengthIndicatorVisible: optional(flag),
  notificationPermissions: optional(fields),
  filterInfo: optional(fields),
  separateDeviceEnabled: optional(flag),
  debugId: optional(text),
});
