import { LampColorPresets, LampColorPresetsGroup } from '#/control/lamps/LampColorPresets';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import { GroupTile } from '../tiles/GroupTile';
import { LampTile } from '../tiles/LampTile';
import { LedShieldTile } from '../tiles/LedShieldTile';
import { RoomTile } from '../tiles/RoomTile';
import { toTileProps } from '../tiles/toTileProps';
import {
  LampBrightnessWidgetId,
  LampColorPresetsWidgetId,
  LampColorTempWidgetId,
  LampDualColorWidgetId,
  LampWidgetId,
  LedShieldDualColorWidgetId,
  LedShieldWidgetId,
} from '../widgets/widgetIds';
import { isRoom, type WidgetProps } from '../widgets/widgetProps';
import type { Widget } from '../widgets/widgetRegistry';
import { LampBrightness, LampGroupBrightness } from './LampBrightness';
import { LampColorTempGroupWidget, LampColorTempWidget } from './LampColorTempWidget';
import { LampDualColorGroupWidget, LampDualColorWidget } from './LampDualColorWidget';
import { LedShieldDualColorGroupWidget, LedShieldDualColorWidget } from './LedShieldDualColorWidget';

const LampDefault = (widget: WidgetProps<DeviceRecord>) => (
  <LampTile {...toTileProps(widget)} entity={widget.entity} />
);

const LedShieldDefault = (widget: WidgetProps<DeviceRecord>) => (
  <LedShieldTile {...toTileProps(widget)} entity={widget.entity} />
);

/** Also stands for the rooms without any light. */
function LampGroupDefault(widget: WidgetProps<DeviceGroup | Room>) {
  const { entity } = widget;
  const tile = toTileProps(widget);
  return isRoom(entity) ? <RoomTile {...tile} room={entity} /> : <GroupTile {...tile} group={entity} />;
}

export const lampWidgets: Record<string, Widget> = {
  [LampWidgetId]: { device: LampDefault, group: LampGroupDefault },
  [LampColorPresetsWidgetId]: { device: LampColorPresets, group: LampColorPresetsGroup },
  [LedShieldWidgetId]: { device: LedShieldDefault, group: LampGroupDefault },
  [LampBrightnessWidgetId]: { device: LampBrightness, group: LampGroupBrightness },
  [LampColorTempWidgetId]: { device: LampColorTempWidget, group: LampColorTempGroupWidget },
  [LampDualColorWidgetId]: { device: LampDualColorWidget, group: LampDualColorGroupWidget },
  [LedShieldDualColorWidgetId]: { device: LedShieldDualColorWidget, group: LedShieldDualColorGroupWidget },
};
