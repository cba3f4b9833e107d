import { useTranslation } from 'react-i18next';
import { type DeviceRecord, UpdateState } from '#/devices/devicesSlice';
import { Label } from '#/ui/Label';
import { type UpdateInfo, wasTried } from '../engine/updateInfo';

interface ImageProps {
  update: UpdateInfo;
  device: DeviceRecord;
}

function UpdateStateInfo({ updateState, version = '', currentVersion }: StateInfoProps) {
  const { t } = useTranslation();
  return <Label secondary text={`${version} ${t(textOf(updateState, version === currentVersion))}`} />;
}

interface StateInfoProps {
  updateState?: UpdateState;
  version?: string;
  currentVersion: string | undefined;
}

function textOf(updateState: UpdateState | undefined, isRunning: boolean): string {
  switch (updateState) {
    case UpdateState.Installing:
      return 'setting:installing_update';
    case UpdateState.Downloading:
      return 'setting:downloading_update';
    case UpdateState.Error:
      return 'setting:fail_update';
    case UpdateState.Installed:
      return isRunning ? 'setting:installed_update' : 'setting:update_available';
    case undefined:
      return 'setting:update_available';
  }
}

export const EspOrW600UpdateStateInfo = ({ update, device }: ImageProps) => (
  <UpdateStateInfo
    updateState={stateOfMainChip(update, device)}
    version={update.latestFwSummary.firmwareVersion}
    currentVersion={device.firmwareVersion}
  />
);

function stateOfMainChip(update: UpdateInfo, device: DeviceRecord): UpdateState | undefined {
  if (update.latestFwSummary.firmwareVersion === device.firmwareVersion) return UpdateState.Installed;
  if (!wasTried(device, update)) return undefined;
  if (update.updateTarget === device.updateTarget) return device.updateState;
  return device.firmwareUpdateFailTimestamp ? UpdateState.Error : undefined;
}

export const McuUpdateStateInfo = ({ update, device }: ImageProps) => (
  <UpdateStateInfo
    updateState={
      update.updateTarget === device.updateTarget && wasTried(device, update)
        ? device.updateState
        : UpdateState.Installed
    }
    version={update.latestFwSummary.firmwareVersion}
    currentVersion={device.mcuFirmwareVersion}
  />
);
