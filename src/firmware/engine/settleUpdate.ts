import { type FirmwareReport, FWUpdateEvent } from '#/communication/clients/firmwareReports';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { type DeviceRecord, UpdateState } from '#/devices/devicesSlice';
import { isSameVersion, type UpdateUtils, updateEnded } from './updateInfo';

const TAG = 'settleUpdate';

/** The values that a device's record gets when its update has ended. */
const settled = {
  ...updateEnded,
  firmwareUpdateTargetVersion: '',
  firmwareUpdateFailTimestamp: 0,
} satisfies Partial<DeviceRecord>;

/**
 * Ends an update when the device's version is reported. The update has succeeded if the version has changed, or if it
 * is the target version.
 */
export function settleByReport({ eventSource, device, data, updateUtils }: FirmwareReport): void {
  const { fwVersion } = data;
  if (eventSource === FWUpdateEvent.LOCAL_REST || !fwVersion) return;
  const { localDeviceId, firmwareVersion, firmwareUpdateTargetVersion } = device;
  const hasWorked = isSameVersion(fwVersion, firmwareUpdateTargetVersion) || firmwareVersion !== fwVersion;
  const updateState = hasWorked ? UpdateState.Installed : UpdateState.Error;
  updateUtils.updateDevice({ ...settled, localDeviceId, firmwareVersion: fwVersion, updateState });
}

/**
 * Requests the result of an update that has reached its deadline. Without an answer, the update counts as failed,
 * because the user can't start another update while the device's record says "installing".
 */
export async function settleAtDeadline(device: DeviceRecord, utils: UpdateUtils): Promise<void> {
  const { localDeviceId, firmwareUpdateRunningUntil, firmwareUpdateTargetVersion } = device;
  const version = await requestVersion(device, utils).catch((error) => {
    logger.error(TAG, localDeviceId, describeFailure(error));
    return undefined;
  });
  const now = utils.getDeviceSnapshot(localDeviceId);
  const isStillOpen =
    now?.updateState === UpdateState.Installing &&
    now.firmwareUpdateRunningUntil === firmwareUpdateRunningUntil;
  if (!isStillOpen) return;
  if (version && isSameVersion(version, firmwareUpdateTargetVersion)) {
    utils.updateDevice({
      ...settled,
      localDeviceId,
      firmwareVersion: firmwareUpdateTargetVersion,
      updateState: UpdateState.Installed,
      debugId: 'updateDeviceFirmware - INSTALLED',
    });
  } else {
    utils.updateDevice({
      ...settled,
      localDeviceId,
      updateState: UpdateState.Error,
      firmwareUpdateFailTimestamp: Date.now(),
      debugId: 'updateDeviceFirmware - ERROR',
    });
  }
}

/** Returns the version that the main chip runs now, or undefined if it can't be found out. */
async function requestVersion(
  { localDeviceId, cloudDeviceId, updateTarget }: DeviceRecord,
  { getConnection, cloudApi }: UpdateUtils,
): Promise<string | undefined> {
  switch (updateTarget) {
    case 'esp':
      return readText(await getConnection(localDeviceId)?.client?.getSystemInfoLegacy?.(), 'app_ver');
    case 'w600':
      return cloudDeviceId ? readText(await cloudApi?.getDeviceState(cloudDeviceId), 'fwversion') : undefined;
    default:
      return undefined;
  }
}

function readText(outcome: { data?: unknown } | undefined, key: string): string | undefined {
  const value = (outcome?.data as Record<string, unknown> | null | undefined)?.[key];
  return typeof value === 'string' ? value : undefined;
}
