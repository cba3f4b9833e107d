import { logS } from '#/core/logging/log';
import { type DeviceRecord, UpdateState } from '#/devices/devicesSlice';
import { updateExistingDevice } from '#/devices/updateExistingDevice';
import { i18n } from '#/i18n/i18n';
import { CUSTOM_TOAST_VARIANTS } from '#/ui/alerts/toastVariants';
import { FWUpdateEvent, reportFirmware } from '../clients/firmwareReports';
import type { ManagerDependencies } from './managerDependencies';

/**
 * Detects how an update has ended, from the firmware version that a device reports when it reconnects. `device` is the
 * device's record from before the update.
 */
export function reportInstalledFirmware(
  device: DeviceRecord,
  version: string | undefined,
  showToast: ManagerDependencies['showToast'],
): void {
  if (!version) return;
  const { localDeviceId, firmwareVersion, firmwareUpdateTargetVersion, updateState } = device;
  const isVersion = (other: string | undefined) => other?.toLowerCase() === version.toLowerCase();
  const isInstalling = updateState === UpdateState.Installing;
  // If another phone has stored the new version, the version looks unchanged. So the target version is compared, too.
  const hasWorked = isInstalling && isVersion(firmwareUpdateTargetVersion);
  if (hasWorked || (firmwareVersion && !isVersion(firmwareVersion))) {
    showToast({
      type: CUSTOM_TOAST_VARIANTS.SUCCESS,
      text1: i18n.t('common:success'),
      text2: `${version} ${i18n.t('setting:installed_update')}`,
    });
    reportFirmware({
      eventSource: FWUpdateEvent.Local_TCP,
      device,
      data: { fwVersion: version },
      updateUtils: { updateDevice: updateExistingDevice },
    }).catch((error) => logS('reportInstalledFirmware', error));
    updateExistingDevice({
      localDeviceId,
      updateState: UpdateState.Installed,
      firmwareVersion: version,
      firmwareUpdateStartTimestamp: 0,
      firmwareUpdateTargetVersion: '',
      firmwareUpdateFailTimestamp: 0,
      firmwareUpdateRunningUntil: 0,
      debugId: 'updateDeviceFirmware - INSTALLED',
    });
  } else if (isInstalling && firmwareVersion) {
    showToast({
      type: CUSTOM_TOAST_VARIANTS.ERROR,
      text1: i18n.t('common:error'),
      text2: i18n.t('setting:fail_update'),
    });
    updateExistingDevice({
      localDeviceId,
      updateState: UpdateState.Error,
      firmwareUpdateFailTimestamp: Date.now(),
      debugId: 'updateDeviceFirmware - ERROR',
    });
  }
}
