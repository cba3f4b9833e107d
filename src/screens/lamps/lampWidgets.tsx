import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import { GroupTile } from '../tiles/GroupTile';
import { LampTile } from '../tiles/LampTile';
import { LedShieldTile } from '../tiles/LedShieldTile';
import { RoomTile } from '../tiles/RoomTile';
import { LampWidgetId, LedShieldWidgetId } from '../widgets/widgetIds';
import { isRoom, type WidgetProps } from '../widgets/widgetProps';
import type { Widget } from '../widgets/widgetRegistry';

type DeviceProps = WidgetProps<DeviceRecord>;
type GroupProps = WidgetProps<DeviceGroup | Room>;

export const LampDefault = ({ entity, navigateToDetails, isActive, onLongPress }: DeviceProps) => (
  <LampTile entity={entity} onPress={navigateToDetails} isActive={isActive} onLongPress={onLongPress} />
);

export const LedShieldDefault = ({ entity, navigateToDetails, isActive, onLongPress }: DeviceProps) => (
  <LedShieldTile entity={entity} onPress={navigateToDetails} isActive={isActive} onLongPress={onLongPress} />
);

/** Also stands for the rooms without any light. */
export function LampGroupDefault({ entity, navigateToDetails, isActive, onLongPress }: GroupProps) {
  const tile = { onPress: navigateToDetails, isActive, onLongPress };
  return isRoom(entity) ? <RoomTile {...tile} room={entity} /> : <GroupTile {...tile} group={entity} />;
}

/** The home screen's widgets of lamps and LED shields. */
export const lampHomeWidgets: Record<string, Widget> = {
  [LampWidgetId]: { device: LampDefault, group: LampGroupDefault },
  [LedShieldWidgetId]: { device: LedShieldDefault, group: LampGroupDefault },
};
