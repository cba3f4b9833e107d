import { type FirmwareReport, FWUpdateEvent } from '#/communication/clients/firmwareReports';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { type DeviceRecord, UpdateState } from '#/devices/devicesSlice';
import { isSameVersion, type UpdateUtils, updateEnded } from './updateInfo';

const TAG = 'settleUpdate';

/** What the record says when an update has ended by itself. */
const settled = {
  ...updateEnded,
  firmwareUpdateTargetVersion: '',
  firmwareUpdateFailTimestamp: 0,
} satisfies Partial<DeviceRecord>;

/** A device that names the wanted version, or another one than before, has installed it. */
export function settleByReport({ eventSource, device, data, updateUtils }: FirmwareReport): void {
  const { fwVersion } = data;
  if (eventSource === FWUpdateEvent.LOCAL_REST || !fwVersion) return;
  const { localDeviceId, firmwareVersion, firmwareUpdateTargetVersion } = device;
  const hasWorked = isSameVersion(fwVersion, firmwareUpdateTargetVersion) || firmwareVersion !== fwVersion;
  const updateState = hasWorked ? UpdateState.Installed : UpdateState.Error;
  updateUtils.updateDevice({ ...settled, localDeviceId, firmwareVersion: fwVersion, updateState });
}

/**
 * Asks how an update ended whose time is over. Whoever cannot be asked has failed: a record that went on
 * installing would close all updates to the user.
 */
export async function settleByQuestion(device: DeviceRecord, utils: UpdateUtils): Promise<void> {
  const { localDeviceId, firmwareUpdateRunningUntil, firmwareUpdateTargetVersion } = device;
  const version = await askVersion(device, utils).catch((error) => {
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

/** The version that the main chip runs now; nothing when nobody can say. */
async function askVersion(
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
