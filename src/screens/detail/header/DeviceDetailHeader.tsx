/*
 * Arranges the header of a single device: its name on top, and below it a left and a right half
 * that depend on the product family. The product configuration and the room's name are read from
 * the store here, once for both halves, and passed on together with the device and its connection
 * status.
 */
import { type LayoutChangeEvent, type StyleProp, View, type ViewStyle } from 'react-native';
import { useSelector } from 'react-redux';
import { getDeviceConfigById } from '#/devices/products/deviceConfigSlice';
import { isSuccessDeviceConfig } from '#/devices/products/productConfig';
import { getIdentTypeByProductId, IdentVariants } from '#/devices/products/productFamily';
import { getRoomForDevice } from '#/devices/roomsSlice';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import type { HeaderElementProps } from './headerElement';
import { LeftElement } from './LeftElement';
import { Name } from './Name';
import { RightElement } from './RightElement';

interface DeviceDetailHeaderProps
  extends Pick<HeaderElementProps, 'device' | 'connectionStatus' | 'deviceType'> {
  style?: StyleProp<ViewStyle>;
  onLayout?(event: LayoutChangeEvent): void;
}

export function DeviceDetailHeader({ style, onLayout, ...shown }: DeviceDetailHeaderProps) {
  const { localDeviceId, productId } = shown.device;
  const [styles] = useTheme(sheet);
  const deviceConfig = useSelector(getDeviceConfigById(productId));
  const roomName = useSelector(getRoomForDevice(localDeviceId))?.name;
  // Both halves need the product id from the configuration, so just the name is shown until that
  // is available. The hooks have to stay above this return, since React expects the same hooks on
  // each render.
  if (!isSuccessDeviceConfig(deviceConfig)) return <Name entity={shown.device} />;

  const element = { ...shown, deviceConfig, roomName };
  // The purifier's left half contains the name field itself. Another one here would show the name
  // twice.
  const showsName = getIdentTypeByProductId(productId) !== IdentVariants.airpurifier;
  return (
    <View style={[styles.header, style]} onLayout={onLayout}>
      {showsName && <Name entity={shown.device} />}
      <View style={styles.row}>
        <LeftElement {...element} />
        <RightElement {...element} />
      </View>
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({ header: { gap: size.m }, row: { flexDirection: 'row' } }));
