/*
 * Lists the devices that the filter hook returns, each with a toggle for following the music and a
 * press that opens its settings. The toggle keeps no state of its own: its value comes from the
 * mode in the device's external state, and a change writes that state back. Changes need a local
 * connection. A device that is connected in another way has a disabled toggle, and one that isn't
 * connected shows an error icon instead.
 */
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { ConnectionStatus, ConnectionType } from '#/communication/connections/connection';
import {
  useDeviceConnectionStatus,
  useDeviceConnectionType,
} from '#/communication/connections/connectionReaders';
import { useDeviceState } from '#/control/useDeviceState';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { type ExternalConfig, MusicSyncModes } from '#/devices/externalConfig';
import { EXTERNAL_TRAIT_ID } from '#/devices/products/traitIds';
import { BulbError } from '#/icons';
import { Dropdown } from '#/ui/Dropdown';
import { Toggle } from '#/ui/Toggle';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { ChoiceRow } from './ChoiceRow';
import { useMusicSyncDeviceFilter } from './useMusicSyncDevices';

/** Lets the user choose which devices follow the music. */
export const MusicSyncDeviceListView = memo(function MusicSyncDeviceListView() {
  const { t } = useTranslation();
  const { devices } = useMusicSyncDeviceFilter();
  return (
    <Dropdown collapsedHeight="l" header={t('music_sync:synced_devices')}>
      {devices.map((device) => (
        <MusicSyncControlItem key={device.localDeviceId} device={device} />
      ))}
    </Dropdown>
  );
});

/**
 * Each device needs a component of its own because the hooks below are called per device, and a
 * loop over a list of changing length mustn't call hooks.
 */
function MusicSyncControlItem({ device }: { device: DeviceRecord }) {
  const { localDeviceId, name } = device;
  const [, { disabled }] = useTheme(defaultStyleSheetFactory);
  const [external, setExternal] = useDeviceState<Partial<ExternalConfig> | undefined>(
    localDeviceId,
    EXTERNAL_TRAIT_ID,
    undefined,
  );
  const isConnected = useDeviceConnectionStatus(localDeviceId) === ConnectionStatus.connected;
  const isAtHome = useDeviceConnectionType(localDeviceId) === ConnectionType.local && isConnected;
  const { UDP, E131, OFF } = MusicSyncModes;
  // The spread comes first, so that the new mode replaces the old one and the other settings
  // survive: EXT_E131 with port 80 and channel 2 becomes EXT_OFF with 80 and 2. If the state is
  // undefined, only the mode is sent. Turning a device on selects UDP, even if it used E131
  // before.
  const handleMusicSyncOptionChange = (isSynced: boolean) =>
    void setExternal({ ...external, mode: isSynced ? UDP : OFF });
  // Both UDP and E131 count as on. OFF, a mode that isn't known here and a missing state all show
  // as off.
  return (
    <ChoiceRow
      label={name}
      disabled={!isAtHome}
      control={
        isConnected ? (
          <Toggle
            value={external?.mode === UDP || external?.mode === E131}
            disabled={!isAtHome}
            onChange={handleMusicSyncOptionChange}
          />
        ) : (
          <BulbError iconColor={disabled} />
        )
      }
      onPress={() => navigate(ModalRoute.MUSIC_SYNC_DEVICE_ADVANCED_SETTINGS_SHORTCUT, { device })}
    />
  );
}
