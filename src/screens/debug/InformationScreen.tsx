import { type RouteProp, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { ConnectionStatus, ConnectionType } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceWifiState } from '#/control/status/useDeviceWifiState';
import { getWifiStrength } from '#/control/status/wifiStrength';
import { returnDevice } from '#/core/appConfig/returnDevice';
import { useDebugStore } from '#/core/debugStore';
import type { AppScreens } from '#/core/navigation/navigation';
import type { RoomRoute } from '#/core/navigation/routes';
import { ownEntry } from '#/core/ownEntry';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { Header } from '#/ui/Header';
import { Label } from '#/ui/Label';
import { ScreenLayout } from '#/ui/layouts/ScreenLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    /** The device's record at the time when the screen opens. */
    [RoomRoute.INFORMATION]: { entity: DeviceRecord };
  }
}

export function InformationScreen() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const { entity } = useRoute<RouteProp<AppScreens, typeof RoomRoute.INFORMATION>>().params;
  return (
    <ScreenLayout screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
      <Header headline={t('vacuum_settings:technical_informations')} />
      {useRows(entity).map(({ label, value }) => (
        <View key={label} style={styles.row}>
          <Label text={label} style={styles.label} />
          <Label text={String(value)} />
        </View>
      ))}
    </ScreenLayout>
  );
}

interface Row {
  label: string;
  /** Rows without a value are left out. */
  value: string | number | undefined;
}

function useRows(entity: DeviceRecord): Row[] {
  const { t } = useTranslation();
  const { localDeviceId, productId, firmwareVersion, hardwareRevision } = entity;
  const isDebug = useDebugStore((store) => store.isDebug);
  const connection = useConnectionStore(({ connections }) => ownEntry(connections, localDeviceId));
  const { security, channel, wifiSignalStrength: signal } = useDeviceWifiState(localDeviceId);

  const isConnected = connection?.status === ConnectionStatus.connected;
  const localRows: Row[] = [
    { label: t('device:ssid'), value: entity.ssid },
    { label: t('device:ip_adress'), value: connection?.ipAddress },
    {
      label: t('device:wifi_signal_strength'),
      value: signal && `${signal} dBm | ${t(`device:${getWifiStrength(signal, hardwareRevision)}`)}`,
    },
    { label: t('device:wifi_security'), value: security },
    { label: t('device:wifi_channel'), value: channel },
  ];
  return [
    { label: t('device:name'), value: returnDevice(productId).deviceName },
    { label: t('device:localDeviceId'), value: localDeviceId },
    { label: t('device:productId'), value: productId },
    { label: t('device:firmware_version'), value: firmwareVersion },
    { label: `MCU ${t('device:firmware_version')}`, value: entity.mcuFirmwareVersion },
    ...(isConnected && connection.type === ConnectionType.local ? localRows : []),
    { label: t('device:connection_type'), value: isConnected ? connection.type : undefined },
    { label: t('device:cloudDeviceId'), value: isDebug ? entity.cloudDeviceId : undefined },
  ].filter(({ value }) => value);
}

const sheet = createThemedStyles(({ accent, size }) => ({
  row: { marginBottom: size.xl },
  label: { fontSize: 13, color: accent },
}));
