import { useTranslation } from 'react-i18next';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { returnDevice } from '#/core/appConfig/returnDevice';
import { useDebugStore } from '#/core/debugStore';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { Label } from '#/ui/Label';
import { RowCard } from '#/ui/RowCard';

interface InformationProps {
  device: DeviceRecord;
  style?: StyleProp<ViewStyle>;
}

/** Lists a device's product, id and firmware version. */
export function Information({ device, style }: InformationProps) {
  const { t } = useTranslation();
  const isDebug = useDebugStore((store) => store.isDebug);

  const list = (rows: [label: string, value: string | undefined][]) => (
    <RowCard
      rows={rows
        .filter(([, value]) => value)
        .map(([label, value]) => ({
          label,
          rightElement: <Label small text={value} style={styles.value} />,
        }))}
    />
  );
  return (
    <View style={[styles.lists, style]}>
      {list([
        [t('device:name'), device.name && returnDevice(device.productId).deviceName],
        [t('device:localDeviceId'), device.localDeviceId],
        [t('device:firmware_version'), device.firmwareVersion],
      ])}
      {isDebug &&
        list([
          [t('device:cloudDeviceId'), device.cloudDeviceId],
          [t('device:productId'), device.productId],
        ])}
    </View>
  );
}

const styles = StyleSheet.create({
  lists: { gap: 8 },
  value: { maxWidth: '65%', textAlign: 'right' },
});
