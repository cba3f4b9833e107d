import type { Outcome } from '#/communication/clients/deviceClient';
import type { Connection } from '#/communication/connections/connection';
import type { FirmwareDetails, FirmwareSummary } from '#/core/requests/appService';
import type { DeviceRecord, DeviceUpdate, UpdateTarget } from '#/devices/devicesSlice';

/** How long an update may take before the app requests its result. */
export const UPDATE_DURATION_IN_MS = 120_000;

/** A firmware version that the cloud offers for one chip of a device. */
export interface UpdateInfo {
  available: true;
  latestFwSummary: FirmwareSummary;
  latestFwDetails: FirmwareDetails;
  updateTarget: UpdateTarget;
  /** The chip's firmware version when the update was found. */
  currentVersion: string | undefined;
  /** Changes to the device's record before and after the installation. */
  preUpdateDeviceState: Partial<DeviceRecord>;
  postUpdateDeviceState: { success: Partial<DeviceRecord>; error: Partial<DeviceRecord> };
}

export interface UpdateUtils {
  getConnection(localDeviceId: string): Connection | undefined;
  updateDevice(update: DeviceUpdate): void;
  getDeviceSnapshot(localDeviceId: string): DeviceRecord | undefined;
  /** Needed to find out the result of an update on older devices. */
  cloudApi?: { getDeviceState(cloudDeviceId: string): Promise<Outcome> };
}

/** The values in a device's record while no update is running. */
export const updateEnded = {
  firmwareUpdateStartTimestamp: 0,
  firmwareUpdateRunningUntil: 0,
} satisfies Partial<DeviceRecord>;

export const isSameVersion = (one: string | undefined, other: string | undefined): boolean =>
  one?.toLowerCase() === other?.toLowerCase();

/** Whether the `updateState` in the device's record refers to this update, and not to another version tried last. */
export const wasTried = (
  { firmwareUpdateTriedVersion: tried }: DeviceRecord,
  { latestFwSummary }: UpdateInfo,
): boolean => !tried || isSameVersion(tried, latestFwSummary.firmwareVersion);
