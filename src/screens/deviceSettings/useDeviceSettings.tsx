import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { ConnectionStatus, ConnectionType } from '#/communication/connections/connection';
import {
  useDeviceConnectionStatus,
  useDeviceConnectionType,
} from '#/communication/connections/connectionReaders';
import { sendReset } from '#/control/deviceOperations';
import { removeDevice } from '#/control/removeDevice';
import { useDeviceWifiState } from '#/control/status/useDeviceWifiState';
import { useExternalConfig } from '#/control/useExternalConfig';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { DeviceSettingsRoute, ModalRoute, RoomRoute } from '#/core/navigation/routes';
import { hasScreen } from '#/core/navigation/screenNames';
import { dispatch, getState } from '#/core/store/storeAccess';
import { useAdmin } from '#/core/useAdmin';
import { type DeviceRecord, deviceActions, getDeviceById } from '#/devices/devicesSlice';
import { defaultExternalConfig, MusicSyncModes } from '#/devices/externalConfig';
import { EXTERNAL_TRAIT_ID } from '#/devices/products/traitIds';
import { useDeviceFeatures } from '#/devices/products/useDeviceFeatures';
import { getRoomById, getRoomForDevice, getRooms, roomActions } from '#/devices/roomsSlice';
import type { ListItemProps } from '#/ui/ListItem';
import { Toggle } from '#/ui/Toggle';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [DeviceSettingsRoute.MUSIC_SYNC_ADVANCE_SETTINGS]: { entity: DeviceRecord };
  }
}

/** Returns what every device settings screen needs: the current record and the common rows. */
export function useDeviceSettings(entity: DeviceRecord) {
  const { localDeviceId } = entity;
  const { t } = useTranslation();
  const device = useSelector(getDeviceById(localDeviceId));
  const isConnected = useDeviceConnectionStatus(localDeviceId) === ConnectionStatus.connected;
  const information: ListItemProps = {
    label: t('light_settings:technical_informations'),
    onPress: () => navigate(RoomRoute.INFORMATION, { entity }),
  };
  return {
    device,
    isConnected,
    information,
    room: useRoomRow(localDeviceId),
    hasRooms: useSelector(getRooms).length > 0,
    wifi: useWifiRows(device),
    musicSync: useMusicSyncRows(device, isConnected),
    removal: useRemovalRows(device ?? entity, isConnected),
  };
}

/** Moves a device to another room, or out of its room if there is no id. A device can be in only one room. */
function moveToRoom(localDeviceId: string, id: string | undefined): void {
  const device = getDeviceById(localDeviceId)(getState());
  if (!device) return;
  // Another phone may have removed the room while the list was open.
  if (id !== undefined && !getRoomById(id)(getState())) return;
  const before = getRoomForDevice(localDeviceId)(getState());
  if (before) dispatch(roomActions.removeDeviceFromRoom({ id: before.id, device }));
  if (id !== undefined) dispatch(roomActions.addDeviceToRoom({ id, device }));
}

function useRoomRow(localDeviceId: string): ListItemProps {
  const { t } = useTranslation();
  const rooms = useSelector(getRooms);
  const selected = useSelector(getRoomForDevice(localDeviceId));
  const choice = (label: string, id?: string) => ({
    label,
    recordId: id,
    active: id === selected?.id,
    onPress: () => moveToRoom(localDeviceId, id),
  });
  const choose = () =>
    navigate(ModalRoute.LIST, {
      header: {
        center: true,
        overline: t(rooms.length > 0 ? 'room:overline' : 'room:headlines'),
        headline: t('room:select_room'),
        paragraph: t('room:paragraph'),
      },
      list: [choice(t('room:none')), ...rooms.map(({ name, id }) => choice(name, id))],
    });
  return {
    label: t('room:overline'),
    rightElement: selected?.name ?? t('room:select_room'),
    onPress: choose,
  };
}

function useWifiRows(device: DeviceRecord | undefined): ListItemProps[] {
  const { t } = useTranslation();
  const { wifiSignalStrength } = useDeviceWifiState(device?.localDeviceId ?? '');
  if (!device || !wifiSignalStrength) return [];
  const { localDeviceId, isWifiSignalStrengthIndicatorVisible = false } = device;
  const toggle = () =>
    void dispatch(
      deviceActions.updateDevice({
        localDeviceId,
        isWifiSignalStrengthIndicatorVisible: !isWifiSignalStrengthIndicatorVisible,
      }),
    );
  return [
    {
      label: t('light_settings:show_wifi_strength_indicator'),
      labelNumberOfLines: 2,
      rightElement: <Toggle value={isWifiSignalStrengthIndicatorVisible} onChange={toggle} />,
    },
  ];
}

function useMusicSyncRows(device: DeviceRecord | undefined, isConnected: boolean): ListItemProps[] {
  const { t } = useTranslation();
  const [external, setExternal] = useExternalConfig(device?.localDeviceId);
  const isSupported = useDeviceFeatures(device?.localDeviceId, EXTERNAL_TRAIT_ID);
  if (!device || !isConnected || !isSupported) return [];
  const { UDP, E131, OFF } = MusicSyncModes;
  const isOn = external?.mode === UDP || external?.mode === E131;
  const toggle = () => void setExternal({ ...(external ?? defaultExternalConfig), mode: isOn ? OFF : UDP });
  const { MUSIC_SYNC_ADVANCE_SETTINGS } = DeviceSettingsRoute;
  return [
    {
      label: t('music_sync:music_sync_setting'),
      rightElement: (
        <Toggle value={isOn} onChange={toggle} accessibilityHint={t('music_sync:music_sync_setting_hint')} />
      ),
    },
    ...(isOn && hasScreen(MUSIC_SYNC_ADVANCE_SETTINGS)
      ? [
          {
            label: t('light_settings:music_sync_advanced_settings'),
            onPress: () => navigate(MUSIC_SYNC_ADVANCE_SETTINGS, { entity: device }),
          },
        ]
      : []),
  ];
}

function useRemovalRows(device: DeviceRecord, isConnected: boolean): ListItemProps[] {
  const { t } = useTranslation();
  const { isAdmin } = useAdmin();
  const isAtHome = useDeviceConnectionType(device.localDeviceId) === ConnectionType.local;
  const reset: ListItemProps = {
    label: 'Admin: Reset Device',
    disabled: !isConnected || !isAtHome,
    destructive: true,
    confirmationTitle: device.name,
    confirmationMessage: 'Do you really want to reset the device?',
    onPress() {
      sendReset(device.localDeviceId);
      navigationRef.dispatch({ type: 'POP_TO_TOP' });
    },
  };
  // Removing a device resets it only if it has a local connection.
  const question = isAtHome ? 'device:confirm_text' : 'device:confirm_text_cloud';
  return [
    ...(isAdmin ? [reset] : []),
    {
      label: t('device:remove_device'),
      destructive: true,
      confirmationTitle: device.name,
      confirmationMessage: t(isConnected ? question : 'device:confirm_text_disconnected'),
      onPress: () => removeDevice(device),
    },
  ];
}
