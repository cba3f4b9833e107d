import type { Outcome } from '#/communication/clients/deviceClient';
import type { Connection } from '#/communication/connections/connection';
import type { FirmwareDetails, FirmwareSummary } from '#/core/requests/appService';
import type { DeviceRecord, DeviceUpdate, UpdateTarget } from '#/devices/devicesSlice';

/** How long a device may take before it is asked how its update ended. */
export const UPDATE_DURATION_IN_MS = 120_000;

/** An image that the cloud offers for one chip of a device. */
export interface UpdateInfo {
  available: true;
  latestFwSummary: FirmwareSummary;
  latestFwDetails: FirmwareDetails;
  updateTarget: UpdateTarget;
  /** What the chip ran when the image was found. */
  currentVersion: string | undefined;
  /** What the record says while the image is installed, and afterwards. */
  preUpdateDeviceState: Partial<DeviceRecord>;
  postUpdateDeviceState: { success: Partial<DeviceRecord>; error: Partial<DeviceRecord> };
}

/** What an update needs of the app around it. */
export interface UpdateUtils {
  getConnection(localDeviceId: string): Connection | undefined;
  updateDevice(update: DeviceUpdate): void;
  getDeviceSnapshot(localDeviceId: string): DeviceRecord | undefined;
  /** Without it, older devices can't be asked how their update ended. */
  cloudApi?: { getDeviceState(cloudDeviceId: string): Promise<Outcome> };
}

/** No update runs any more. */
export const updateEnded = {
  firmwareUpdateStartTimestamp: 0,
  firmwareUpdateRunningUntil: 0,
} satisfies Partial<DeviceRecord>;

export const isSameVersion = (one: string | undefined, other: string | undefined): boolean =>
  one?.toLowerCase() === other?.toLowerCase();

/** Whether the record's state is that of this version: the next one waits like any other. */
export const wasTried = (
  { firmwareUpdateTriedVersion: tried }: DeviceRecord,
  { latestFwSummary }: UpdateInfo,
): boolean => !tried || isSameVersion(tried, latestFwSummary.firmwareVersion);
