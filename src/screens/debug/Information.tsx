import { useTranslation } from 'react-i18next';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { returnDevice } from '#/core/appConfig/returnDevice';
import { useDebugStore } from '#/core/debugStore';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { Label } from '#/ui/Label';
import { ListItem } from '#/ui/ListItem';

const labels = {
  name: 'device:name',
  localDeviceId: 'device:localDeviceId',
  firmwareVersion: 'device:firmware_version',
  cloudDeviceId: 'device:cloudDeviceId',
  productId: 'device:productId',
} as const;

const common = ['name', 'localDeviceId', 'firmwareVersion'] as const;
const forAdministrators = ['cloudDeviceId', 'productId'] as const;

interface InformationProps {
  device: DeviceRecord;
  style?: StyleProp<ViewStyle>;
}

/** What a device is, in a short list. */
export function Information({ device, style }: InformationProps) {
  const { t } = useTranslation();
  const isDebug = useDebugStore((store) => store.isDebug);
  const blocks = isDebug ? [common, forAdministrators] : [common];
  return (
    <View style={style}>
      {blocks.map((keys) =>
        keys
          .filter((key) => device[key])
          .map((key, index, shown) => (
            <ListItem
              key={key}
              label={t(labels[key])}
              rightElement={
                <Label
                  small
                  text={key === 'name' ? returnDevice(device.productId).deviceName : device[key]}
                  style={{ textAlign: 'right', flexShrink: 1 }}
                />
              }
              divider={index < shown.length - 1}
            />
          )),
      )}
    </View>
  );
}
