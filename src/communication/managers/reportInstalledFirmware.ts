import { logS } from '#/core/logging/log';
import { type DeviceRecord, UpdateState } from '#/devices/devicesSlice';
import { updateKnownDevice } from '#/devices/updateKnownDevice';
import { i18n } from '#/i18n/i18n';
import { CUSTOM_TOAST_VARIANTS } from '#/ui/alerts/toastVariants';
import { FWUpdateEvent, reportFirmware } from '../clients/firmwareReports';
import type { Surroundings } from './surroundings';

/**
 * A device that connects again names the firmware that it runs now, which tells how its update
 * ended. `device` is its record from before.
 */
export function reportInstalledFirmware(
  device: DeviceRecord,
  version: string | undefined,
  showToast: Surroundings['showToast'],
): void {
  if (!version) return;
  const { localDeviceId, firmwareVersion, firmwareUpdateTargetVersion, updateState } = device;
  const isVersion = (other: string | undefined) => other?.toLowerCase() === version.toLowerCase();
  const isInstalling = updateState === UpdateState.Installing;
  // Another phone may have told of the new version already.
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
      updateUtils: { updateDevice: updateKnownDevice },
    }).catch((error) => logS('reportInstalledFirmware', error));
    updateKnownDevice({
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
    updateKnownDevice({
      localDeviceId,
      updateState: UpdateState.Error,
      firmwareUpdateFailTimestamp: Date.now(),
      debugId: 'updateDeviceFirmware - ERROR',
    });
  }
}
