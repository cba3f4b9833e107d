/*
 * Shows the header of a group or room. Its devices are reduced to a single product family, which
 * selects one of four layouts. All of them contain the editable name, and all but one add a
 * control for the whole group. The connection status is determined once for the group and handed
 * to the selected layout.
 */
import type { ComponentType } from 'react';
import { type LayoutChangeEvent, type StyleProp, View, type ViewStyle } from 'react-native';
import type { ConnectionStatus } from '#/communication/connections/connection';
import { BatteryGroupInfo } from '#/control/appliances/BatteryGroupInfo';
import { useGroupConnectionStatus } from '#/control/groups/useGroupConnectionStatus';
import { StatusGroupControl } from '#/control/status/StatusGroupControl';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import { getIdentTypeByProductId, IdentVariants } from '#/devices/products/productFamily';
import type { Room } from '#/devices/roomsSlice';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Name } from './Name';

interface GroupHeaderProps {
  group: DeviceGroup | Room;
  connectionStatus?: ConnectionStatus;
}

const DeviceGroupDetailHeaderLight = ({ group, connectionStatus }: GroupHeaderProps) => (
  <>
    <Name entity={group} />
    <StatusGroupControl entityId={group.id} connectionStatus={connectionStatus} />
  </>
);

/**
 * Places the control beside the name instead of below it. The name takes the remaining width,
 * which pushes the control to the right edge.
 */
function DeviceGroupDetailHeaderShield({ group, connectionStatus }: GroupHeaderProps) {
  const [styles] = useTheme(sheet);
  return (
    <View style={styles.row}>
      <Name entity={group} style={styles.name} />
      <StatusGroupControl entityId={group.id} connectionStatus={connectionStatus} />
    </View>
  );
}

const DeviceGroupDetailHeaderZR2 = ({ group, connectionStatus }: GroupHeaderProps) => (
  <>
    <Name entity={group} />
    <BatteryGroupInfo group={group} connectionStatus={connectionStatus} />
    <StatusGroupControl entityId={group.id} connectionStatus={connectionStatus} />
  </>
);

/**
 * Serves two families in the table below. It offers no control for the group, so it leaves the
 * connection status unused.
 */
const DeviceGroupDetailHeaderPQ3 = ({ group }: GroupHeaderProps) => <Name entity={group} />;

/** The group headers by product family. Families that aren't listed use the header for lamps. */
const variants: Partial<Record<IdentVariants, ComponentType<GroupHeaderProps>>> = {
  [IdentVariants.zr2]: DeviceGroupDetailHeaderZR2,
  [IdentVariants.ledshield]: DeviceGroupDetailHeaderShield,
  [IdentVariants.airpurifier]: DeviceGroupDetailHeaderPQ3,
  [IdentVariants.drinu]: DeviceGroupDetailHeaderPQ3,
};

/**
 * The order is the precedence, so moving an entry changes which header mixed groups get.
 */
const lights = [IdentVariants.ledshield, IdentVariants['tr-vqmx5'], IdentVariants.lighting];

/** In mixed groups, lights take precedence, LED shields first. */
function getGroupFamily({ devices }: DeviceGroup | Room): IdentVariants | undefined {
  const families = devices.map(({ productId }) => getIdentTypeByProductId(productId));
  // Searches the list of lights, not the devices. For the families zr2, lighting and ledshield,
  // the result is ledshield, although it comes last in the group. Without lights, the first device
  // decides: airpurifier followed by zr2 gives airpurifier. An empty group gives undefined.
  return lights.find((family) => families.includes(family)) ?? families[0];
}

interface DeviceGroupDetailHeaderProps {
  group: DeviceGroup | Room;
  style?: StyleProp<ViewStyle>;
  onLayout?(event: LayoutChangeEvent): void;
}

export function DeviceGroupDetailHeader({ group, style, onLayout }: DeviceGroupDetailHeaderProps) {
  const [styles] = useTheme(sheet);
  const connectionStatus = useGroupConnectionStatus(group);
  const family = getGroupFamily(group);
  // An empty group has no family to look up, so it also ends up with the header for lamps.
  const Variant = (family && variants[family]) ?? DeviceGroupDetailHeaderLight;
  return (
    <View style={[styles.header, style]} onLayout={onLayout}>
      <Variant group={group} connectionStatus={connectionStatus} />
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  header: { gap: size.m },
  row: { flexDirection: 'row', alignItems: 'center', gap: size.m },
  name: { flex: 1 },
}));
