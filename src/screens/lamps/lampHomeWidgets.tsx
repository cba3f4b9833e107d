import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import { GroupTile } from '../tiles/GroupTile';
import { LampTile } from '../tiles/LampTile';
import { LedShieldTile } from '../tiles/LedShieldTile';
import { RoomTile } from '../tiles/RoomTile';
import { toTileProps } from '../tiles/toTileProps';
import { LampWidgetId, LedShieldWidgetId } from '../widgets/widgetIds';
import { isRoom, type WidgetProps } from '../widgets/widgetProps';
import type { Widget } from '../widgets/widgetRegistry';

const LampDefault = (widget: WidgetProps<DeviceRecord>) => (
  <LampTile {...toTileProps(widget)} entity={widget.entity} />
);

const LedShieldDefault = (widget: WidgetProps<DeviceRecord>) => (
  <LedShieldTile {...toTileProps(widget)} entity={widget.entity} />
);

/** The tile of a group of lights, or of a room, even one without lights. */
function LampGroupDefault(widget: WidgetProps<DeviceGroup | Room>) {
  const { entity } = widget;
  const tile = toTileProps(widget);
  return isRoom(entity) ? <RoomTile {...tile} room={entity} /> : <GroupTile {...tile} group={entity} />;
}

export const lampHomeWidgets: Record<string, Widget> = {
  [LampWidgetId]: { device: LampDefault, group: LampGroupDefault },
  [LedShieldWidgetId]: { device: LedShieldDefault, group: LampGroupDefault },
};
