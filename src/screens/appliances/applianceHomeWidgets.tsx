/*
 * Maps the widget ids of purifiers and vacuums to the components that draw their tiles, one for a
 * single device and one for a group or room. Each component turns its widget props into tile props
 * with `toTileProps` and adds the entity under the name that its tile expects.
 */
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import type { Room } from '#/devices/roomsSlice';
import { AirPuvraTile } from '../tiles/AirPuvraTile';
import { GroupTile } from '../tiles/GroupTile';
import { LampTile } from '../tiles/LampTile';
import { toTileProps } from '../tiles/toTileProps';
import { VacuumTile } from '../tiles/VacuumTile';
import { AirPuvraWidgetId, VacuumWidgetId } from '../widgets/widgetIds';
import type { WidgetProps } from '../widgets/widgetProps';
import type { Widget } from '../widgets/widgetRegistry';

/** Shows the tile of a purifier and, if the user has enabled it, a separate tile for its light. */
export function AirPuvraDefault(widget: WidgetProps<DeviceRecord>) {
  const { entity, navigateToDetails: open } = widget;
  // Both tiles share these props but set `onPress` after the spread, so that each opens its own
  // screen. Without `navigateToDetails`, `onPress` is undefined rather than a function that does
  // nothing.
  const tile = { ...toTileProps(widget), entity };
  return (
    <>
      <AirPuvraTile {...tile} onPress={open && (() => open(DeviceTypes.PQ3))} />
      {entity.separateDeviceEnabled && (
        <LampTile {...tile} onPress={open && (() => open(DeviceTypes.LIGHT))} />
      )}
    </>
  );
}

const VacuumDefault = (widget: WidgetProps<DeviceRecord>) => (
  <VacuumTile {...toTileProps(widget)} entity={widget.entity} />
);

const ApplianceGroupDefault = (widget: WidgetProps<DeviceGroup | Room>) => (
  <GroupTile {...toTileProps(widget)} group={widget.entity} />
);

/**
 * An id that isn't listed here yields undefined.
 */
export const applianceHomeWidgets: Record<string, Widget> = {
  [AirPuvraWidgetId]: { device: AirPuvraDefault, group: ApplianceGroupDefault },
  [VacuumWidgetId]: { device: VacuumDefault, group: ApplianceGroupDefault },
};
