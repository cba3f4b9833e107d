/*
 * Stacks the choice of the mode above the form for port and channel, under the device's name. Both
 * parts get only the id of the device and access its config themselves through
 * `useExternalConfig`, so this view holds no state and passes nothing between them.
 */
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { Header } from '#/ui/Header';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { DeviceMusicSyncConfigSelection } from './DeviceMusicSyncConfigSelection';
import { DeviceMusicSyncModeSelection } from './DeviceMusicSyncModeSelection';

/** Sets where a device gets its colours from during Music Sync. */
export function MusicSyncAdvanceSettingsView({ device }: { device: DeviceRecord }) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  return (
    <View style={styles.view}>
      <Header overline={device.name} headline={t('light_settings:music_sync_advanced_settings')} />
      <DeviceMusicSyncModeSelection localDeviceId={device.localDeviceId} />
      <DeviceMusicSyncConfigSelection localDeviceId={device.localDeviceId} />
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({ view: { gap: size.l } }));
