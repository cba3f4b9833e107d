import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { ConnectionStatus } from '#/communication/connections/connection';
import { useDeviceConnectionStatus } from '#/communication/connections/connectionReaders';
import { logS } from '#/core/logging/log';
import type { FirmwareSummary } from '#/core/requests/appService';
import { describeFailure } from '#/core/requests/request';
import { type DeviceRecord, getDeviceList, UpdateState } from '#/devices/devicesSlice';
import { hasRESTCapability } from '#/devices/hasRESTCapability';
import { FirmwareUpdateStrategyFactory } from '#/firmware/engine/FirmwareUpdateStrategyFactory';
import { isSameVersion } from '#/firmware/engine/updateInfo';
import { UpdateStatus, useUpdateQueueStore } from '#/firmware/updateQueueStore';
import { updateUtils } from '#/firmware/updateUtils';
import { Button } from '#/ui/Button';
import { Label } from '#/ui/Label';
import type { ListItemProps } from '#/ui/ListItem';
import { RowCard } from '#/ui/RowCard';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useUserTask } from '#/ui/useUserTask';
import { SettingsFrame } from '../settings/SettingsFrame';

/** Lists all firmware images that the cloud has for the user's devices, even older ones, for manual installation. */
export function AdminUpdatesScreen() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const devices = useSelector(getDeviceList);
  const { allUpdates, allUpdatesStatus, fetchAllUpdates } = useUpdateQueueStore();
  const { run: refresh } = useUserTask(() => fetchAllUpdates(devices));
  const hasList = allUpdates.length > 0;
  const isFetching = allUpdatesStatus === UpdateStatus.fetching;

  return (
    <SettingsFrame
      overline={t('setting:overline')}
      headline={t('update:headline')}
      paragraph={hasList ? t('update:paragraph') : t('update:paragraph_up_to_date', { date: '-' })}
    >
      {hasList &&
        devices.map((device) => (
          <DeviceFirmwareList
            key={device.localDeviceId}
            device={device}
            images={allUpdates.find(({ localDeviceId }) => localDeviceId === device.localDeviceId)?.updates}
          />
        ))}
      <View style={styles.refresh}>
        <Button text={t('common:refresh')} loading={isFetching} onPress={() => void refresh()} />
      </View>
    </SettingsFrame>
  );
}

interface DeviceFirmwareListProps {
  device: DeviceRecord;
  images?: readonly FirmwareSummary[];
}

function DeviceFirmwareList({ device, images = [] }: DeviceFirmwareListProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const [chosen, setChosen] = useState<string>();
  const isConnected = useDeviceConnectionStatus(device.localDeviceId) === ConnectionStatus.connected;
  const isInstalling = device.updateState === UpdateState.Installing;

  const install = (image: FirmwareSummary) => {
    setChosen(image.firmwareVersion);
    void installFirmware(device, image);
  };
  const rows = images.map((image): ListItemProps => {
    const label = image.firmwareVersion;
    if (isSameVersion(device.firmwareVersion, label)) return { label, active: true };
    return {
      label,
      rightElement: (
        <Button
          size="s"
          text={t('update:cta')}
          // A second installation would interrupt the one that is running.
          disabled={!isConnected || isInstalling}
          loading={isInstalling && chosen === image.firmwareVersion}
          onPress={() => install(image)}
        />
      ),
    };
  });

  return (
    <View style={styles.device}>
      <View style={styles.title}>
        <Label text={device.name} numberOfLines={1} style={styles.name} />
        <Label secondary text={device.localDeviceId} />
      </View>
      <RowCard
        rows={[
          ...(rows.length > 0 ? rows : [{ label: 'No fw updates available' }]),
          // Always shown, because the cloud lists no firmware for the devices' second chips (MCUs).
          { label: 'No mcu updates available' },
        ]}
      />
    </View>
  );
}

/** Also stores the result in the device's record. */
async function installFirmware(device: DeviceRecord, fw: FirmwareSummary): Promise<void> {
  const updateTarget = hasRESTCapability(device.hardwareRevision) ? 'esp' : 'w600';
  try {
    const strategy = FirmwareUpdateStrategyFactory.createStrategyFor(device);
    await strategy.processSpecificTargetUpdate({ device, fw, updateTarget, updateUtils });
  } catch (error) {
    logS('AdminUpdatesScreen', 'The image was not installed', describeFailure(error).message);
  }
}

const sheet = createThemedStyles(({ size }) => ({
  device: { marginBottom: size.xl, gap: size.m },
  title: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between', gap: size.m },
  name: { flexShrink: 1 },
  refresh: { marginTop: 'auto', paddingTop: size.l },
}));
