import { type RouteProp, useRoute } from '@react-navigation/native';
import type { ThunkDispatch, UnknownAction } from '@reduxjs/toolkit';
import { useTranslation } from 'react-i18next';
import { useDispatch } from 'react-redux';
import { useDebugStore } from '#/core/debugStore';
import { type AppScreens, navigate } from '#/core/navigation/navigation';
import { DeviceSettingsRoute } from '#/core/navigation/routes';
import type { StoreState } from '#/core/store/storeAccess';
import { RowCard } from '#/ui/RowCard';
import { SettingsLayout } from '../../deviceSettings/SettingsLayout';
import { useDeviceSettings } from '../../deviceSettings/useDeviceSettings';
import { fetchDeviceHistoryById } from './history/historySlice';

export function VacuumSettingsScreen() {
  const { entity } = useRoute<RouteProp<AppScreens, typeof DeviceSettingsRoute.VACUUM_SETTINGS>>().params;
  const { t } = useTranslation();
  const { device, information, room, hasRooms, wifi, removal } = useDeviceSettings(entity);
  const isDebug = useDebugStore((state) => state.isDebug);
  const dispatch = useDispatch<ThunkDispatch<StoreState, unknown, UnknownAction>>();
  const history = {
    label: t('vacuum_settings:history:title'),
    onPress() {
      navigate(DeviceSettingsRoute.HISTORY, { entity });
      if (entity.cloudDeviceId) void dispatch(fetchDeviceHistoryById(entity.cloudDeviceId));
    },
  };
  const rows = [
    ...(isDebug ? [history] : []),
    {
      label: t('vacuum_settings:notifications:title'),
      onPress: () => navigate(DeviceSettingsRoute.NOTIFICATIONS, { entity }),
    },
    {
      label: t('vacuum_settings:care_maintenance:title'),
      onPress: () => navigate(DeviceSettingsRoute.MAINTENANCE, { entity }),
    },
    information,
  ];
  rows.splice(3, 0, ...wifi);
  return (
    <SettingsLayout entity={device ?? entity}>
      <RowCard rows={rows} />
      {hasRooms && <RowCard rows={[room]} />}
      <RowCard rows={removal} />
    </SettingsLayout>
  );
}
