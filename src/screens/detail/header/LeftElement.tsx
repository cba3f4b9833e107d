/*
 * Fills the left half of a device's header with a column of small parts. The product family
 * decides which parts are stacked: the product's label or the battery, the room, the working
 * status and the power button. The parts defined here take the same props as the whole element, so
 * the variants pass them on unchanged. The purifier's variant is imported, since it has a layout
 * of its own.
 */
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { ConnectionStatus } from '#/communication/connections/connection';
import { BatteryInfo } from '#/control/appliances/BatteryInfo';
import { useWorkingStatus } from '#/control/appliances/useWorkingStatus';
import { StatusControl, WifiIconPosition } from '#/control/status/StatusControl';
import { returnDevice } from '#/core/appConfig/returnDevice';
import { getIdentTypeByProductId, IdentVariants } from '#/devices/products/productFamily';
import { readFontScale } from '#/platform/fontScale';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ibmWeights } from '#/ui/theme/typography';
import type { HeaderElementProps } from './headerElement';
import { LeftElementAirCleaner } from './LeftElementAirCleaner';

/** Shows a device's product, room and state. */
export function LeftElement(props: HeaderElementProps) {
  const [styles] = useTheme(sheet);
  return (
    <View style={styles.column}>
      <ElementOfFamily {...props} />
    </View>
  );
}

/**
 * RightElement distinguishes the same families, and the two have to agree. If the LED shield were
 * handled in just one of them, its power button would appear twice or not at all. Families without
 * a case, such as light strips, get the variant for lamps.
 */
function ElementOfFamily(props: HeaderElementProps) {
  switch (getIdentTypeByProductId(props.deviceConfig.productId)) {
    case IdentVariants.zr2:
      return <LeftElementVacuumCleaner {...props} />;
    case IdentVariants.ledshield:
      return <LeftElementLedShield {...props} />;
    case IdentVariants.airpurifier:
      return <LeftElementAirCleaner {...props} />;
    default:
      return <LeftElementLight {...props} />;
  }
}

const LeftElementLight = (props: HeaderElementProps) => (
  <>
    <ProductLabel {...props} />
    <RoomRow {...props} />
    <Power {...props} />
  </>
);

/** Has no power button, since that is in the right half of the header. */
const LeftElementLedShield = (props: HeaderElementProps) => (
  <>
    <ProductLabel {...props} />
    <RoomRow {...props} />
  </>
);

const LeftElementVacuumCleaner = (props: HeaderElementProps) => (
  <>
    <BatteryInfo localDeviceId={props.device.localDeviceId} connectionStatus={props.connectionStatus} />
    <RoomRow {...props} />
    <StatusInfo {...props} />
    <Power {...props} />
  </>
);

/**
 * Shows what the product is called in the app's configuration, not the name that the user gave the
 * device.
 */
function ProductLabel({ device }: HeaderElementProps) {
  const [styles] = useTheme(sheet);
  return <Label text={returnDevice(device.productId).label} style={styles.bold} />;
}

function RoomRow({ roomName }: HeaderElementProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  // A device may have no room. Returning null drops the caption along with the name and leaves no
  // extra gap in the column.
  if (!roomName) return null;
  return (
    <View style={styles.room}>
      <Label text={t('device:room')} />
      <Label text={roomName} numberOfLines={2} style={styles.roomName} />
    </View>
  );
}

/**
 * The working status is a report from the device, so it is shown just while the connection status
 * is "connected". In other states, the last report may no longer be true. The hook runs in either
 * case, because hooks can't be called conditionally.
 */
function StatusInfo({ device, connectionStatus }: HeaderElementProps) {
  const [styles] = useTheme(sheet);
  const [, text] = useWorkingStatus(device.localDeviceId);
  return <Label text={connectionStatus === ConnectionStatus.connected ? text : ''} style={styles.status} />;
}

const Power = ({ device, deviceConfig, connectionStatus }: HeaderElementProps) => (
  <StatusControl
    localDeviceId={device.localDeviceId}
    productId={deviceConfig.productId}
    connectionStatus={connectionStatus}
    wifiIconPosition={WifiIconPosition.RIGHT}
  />
);

/**
 * The picture's half has a flex of 1 for lamps. With a font scale of 1.5, this column gets 1.5 of
 * 2.5 parts, so 60% of the row instead of half. React Native doesn't shrink items by default, so
 * the room's name needs flexShrink to wrap within the column.
 */
const sheet = createThemedStyles(({ accent, size }) => ({
  // Gets wider if texts are enlarged. The picture next to it then has less space.
  column: { flex: readFontScale(), gap: size.m, alignItems: 'flex-start' },
  bold: ibmWeights.bold,
  room: { flexDirection: 'row', flexWrap: 'wrap', columnGap: size.m, maxWidth: '100%' },
  roomName: { ...ibmWeights.bold, flexShrink: 1 },
  status: { color: accent },
}));
