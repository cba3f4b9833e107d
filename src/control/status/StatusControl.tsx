/*
 * Shows the button that switches one device, together with an icon for its Wi-Fi signal.
 * `StatusControl` looks the device up in the store and provides its name to the button for screen
 * readers. `ProductStatusControl` then picks the control that fits the product, which decides what
 * property a press changes. The icon is drawn only while the device is fully connected, and only
 * if the device has a signal strength to show.
 */
import { memo } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useSelector } from 'react-redux';
import { ConnectionStatus } from '#/communication/connections/connection';
import { type DeviceRecord, getDeviceById } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getIdentTypeByProductId } from '#/devices/products/productFamily';
import { CleaningTraitId, PurifierLightTraitId, StatusTraitId } from '#/devices/products/traitIds';
import { WifiStrengthBad, WifiStrengthExcellent, WifiStrengthGood, WifiStrengthOk } from '#/icons';
import { ControlNameContext } from '#/ui/controlName';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import {
  type DeviceStatusControlProps,
  LampStatusControl,
  LedShieldStatusControl,
  TraitStatusControl,
} from './deviceStatusControls';
import { StatusControlEmptyView } from './StatusButton';
import { useDeviceWifiState } from './useDeviceWifiState';
import { getWifiStrength } from './wifiStrength';

/**
 * The object and the type share one name, so callers can write either `WifiIconPosition.LEFT` or
 * plain `'left'`.
 */
export const WifiIconPosition = { LEFT: 'left', RIGHT: 'right', NONE: 'none' } as const;
export type WifiIconPosition = (typeof WifiIconPosition)[keyof typeof WifiIconPosition];

interface StatusControlProps {
  localDeviceId: string;
  connectionStatus?: ConnectionStatus;
  productId: string;
  wifiIconPosition?: WifiIconPosition;
  /** Set to `LIGHT` to switch an air purifier's light. By default, its fan is switched. */
  deviceType?: DeviceTypes;
  style?: StyleProp<ViewStyle>;
}

/** Makes the fan of an air purifier start at the middle level. */
const FAN = { p_level: 2, run_mode: 0 };

interface ProductStatusControlProps extends DeviceStatusControlProps {
  productId: string;
  deviceType?: DeviceTypes;
}

/**
 * `productId` and `deviceType` only select the control. The remaining props are passed on
 * unchanged.
 */
function ProductStatusControl({ productId, deviceType, ...device }: ProductStatusControlProps) {
  switch (getIdentTypeByProductId(productId)) {
    case 'zr2':
      return <TraitStatusControl {...device} traitId={CleaningTraitId} look="run" />;
    case 'ledshield':
      return <LedShieldStatusControl {...device} />;
    case 'airpurifier':
      // The light has a property of its own. A missing `deviceType`, or one other than `LIGHT`,
      // leads to the fan, whose extra fields are also sent when it is switched off.
      return deviceType === DeviceTypes.LIGHT ? (
        <TraitStatusControl {...device} traitId={PurifierLightTraitId} look="power" />
      ) : (
        <TraitStatusControl {...device} traitId={StatusTraitId} look="run" additional={FAN} />
      );
    // Also covers products whose family isn't listed above, so a new kind of appliance needs its
    // own case or it is treated as a lamp.
    default:
      return <LampStatusControl {...device} />;
  }
}

/** A button that switches one device, with its Wi-Fi signal strength next to it. */
export const StatusControl = memo(function StatusControl({
  localDeviceId,
  connectionStatus,
  productId,
  wifiIconPosition = WifiIconPosition.LEFT,
  deviceType,
  style,
}: StatusControlProps) {
  const [styles] = useTheme(sheet);
  const device = useSelector(getDeviceById(localDeviceId));
  // The device can disappear from the store while its control is still shown. The empty view keeps
  // the space, and the hooks must stay above this return so that their order never changes.
  if (!device) return <StatusControlEmptyView />;
  // The icon comes first in the code, so reversing the row puts it to the right of the button.
  // `NONE` reverses the row too, which aligns the button to the right in a wider row unless
  // `style` changes that. A connection with a warning gets no icon.
  return (
    <View style={[styles.row, wifiIconPosition !== WifiIconPosition.LEFT && styles.reversed, style]}>
      {wifiIconPosition !== WifiIconPosition.NONE && connectionStatus === ConnectionStatus.connected && (
        <WifiStrength device={device} />
      )}
      <ControlNameContext value={device.name}>
        <ProductStatusControl {...{ localDeviceId, connectionStatus, productId, deviceType }} />
      </ControlNameContext>
    </View>
  );
});

const wifiIcons = {
  excellent: WifiStrengthExcellent,
  good: WifiStrengthGood,
  ok: WifiStrengthOk,
  bad: WifiStrengthBad,
};

function WifiStrength({ device }: { device: DeviceRecord }) {
  const [styles, { tab }] = useTheme(sheet);
  const { wifiSignalStrength } = useDeviceWifiState(device.localDeviceId);
  // A strength of 0 is treated like a missing one. Nothing is drawn then, not even an empty box,
  // so the icon takes up no space.
  if (!wifiSignalStrength || !device.isWifiSignalStrengthIndicatorVisible) return null;
  const Icon = wifiIcons[getWifiStrength(wifiSignalStrength, device.hardwareRevision)];
  return (
    <View style={styles.wifi}>
      <Icon iconColor={tab.inactive} />
    </View>
  );
}

/**
 * Defined below the components that use it, which works because they read it only when they
 * render, after the module has loaded.
 */
const sheet = createThemedStyles(({ size }) => ({
  row: { flexDirection: 'row', alignItems: 'center' },
  reversed: { flexDirection: 'row-reverse' },
  wifi: {
    width: 28,
    height: 28,
    borderRadius: 14,
    marginHorizontal: size.m,
    alignItems: 'center',
    justifyContent: 'center',
  },
}));
