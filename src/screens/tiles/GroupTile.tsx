import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { type ConnectionStatus, isReachable } from '#/communication/connections/connection';
import { AirPuvraGroupModeSelection } from '#/control/appliances/AirPuvraGroupModeSelection';
import { BatteryGroupInfo } from '#/control/appliances/BatteryGroupInfo';
import { useDeviceGroupStateSelector } from '#/control/groups/useDeviceGroupStateSelector';
import { useGroupConnectionStatus } from '#/control/groups/useGroupConnectionStatus';
import { BrightnessGroupControl } from '#/control/lamps/BrightnessGroupControl';
import { useGroupColorByColorMode } from '#/control/lamps/useGroupColorByColorMode';
import { StatusGroupControl } from '#/control/status/StatusGroupControl';
import { rgbToHex } from '#/core/colors/colorTexts';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import { getDeviceGroupInfo } from '#/devices/groupRepresentative';
import { DevicePowerStatus, DeviceTypes } from '#/devices/products/deviceTypes';
import { isLight } from '#/devices/products/productConfigs/localConfigs';
import { StatusTraitId } from '#/devices/products/traitIds';
import { DeviceHub, E27NoConnection, RoomBulb } from '#/icons';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ibmWeights } from '#/ui/theme/typography';
import { TileFrame, TileInfoStrip, type TileProps, TileStrip } from './TileFrame';

/** A device group, or a room whose lights are shown as a group. Only rooms have an `icon`. */
export type TileGroup = Pick<DeviceGroup, 'id' | 'name' | 'devices'> & { icon?: string };

interface GroupTileProps extends TileProps {
  group: TileGroup;
}

export function GroupTile({ group, ...frame }: GroupTileProps) {
  const { t } = useTranslation();
  const connectionStatus = useGroupConnectionStatus(group);
  return (
    <TileFrame
      {...frame}
      name={group.name}
      label={group.icon ? t('device:all_lamps') : group.name}
      picture={<GroupTileLeftIcon group={group} />}
      control={<StatusGroupControl entityId={group.id} connectionStatus={connectionStatus} />}
      strip={group.devices.length > 0 && <GroupStrip group={group} connectionStatus={connectionStatus} />}
    />
  );
}

function GroupStrip({ group, connectionStatus }: GroupTileProps & { connectionStatus?: ConnectionStatus }) {
  switch (getDeviceGroupInfo(group).deviceType) {
    case DeviceTypes.PQ3:
      return <AirPuvraGroupModeSelection group={group} />;
    case DeviceTypes.ZR2:
      return (
        <TileInfoStrip>
          <BatteryGroupInfo
            group={group}
            connectionStatus={connectionStatus}
            isApproximatelyTimeVisible={false}
          />
        </TileInfoStrip>
      );
    case DeviceTypes.LIGHT:
      return (
        <TileStrip>
          <BrightnessGroupControl entityId={group.id} />
        </TileStrip>
      );
    default:
      return <TileStrip />;
  }
}

/** Groups have a hub icon, rooms a lamp icon with their number of lights. The icons have the colour of the light. */
export const GroupTileLeftIcon = memo(function GroupTileLeftIcon({ group }: { group: TileGroup }) {
  const [styles, { text, disabled, drawLight }] = useTheme(sheet);
  const connectionStatus = useGroupConnectionStatus(group);
  const color = rgbToHex(useGroupColorByColorMode(group.id));
  const [, powers] = useDeviceGroupStateSelector(group.id, StatusTraitId);
  const isOn = powers.some(({ value }) => value === DevicePowerStatus.ON);

  if (!group.icon)
    return <DeviceHub iconColor={(isReachable(connectionStatus) && isOn && drawLight(color)) || disabled} />;
  if (!isReachable(connectionStatus)) return <E27NoConnection iconColor={disabled} />;
  return (
    <View>
      <RoomBulb iconColor={text} selectedColor={isOn ? color : undefined} />
      <Label text={String(group.devices.filter(isLight).length)} style={styles.count} />
    </View>
  );
});

const sheet = createThemedStyles(({ text }) => ({
  count: {
    ...ibmWeights.bold,
    position: 'absolute',
    right: 1,
    bottom: 1.5,
    width: 12,
    fontSize: 9,
    lineHeight: 12,
    textAlign: 'center',
    color: text,
  },
}));
