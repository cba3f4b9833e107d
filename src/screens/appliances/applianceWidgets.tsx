/*
 * Draws the home screen's tiles for purifiers, vacuums and their groups, and lists them by widget
 * id. The components pick the props for a tile by hand: `navigateToDetails` becomes `onPress`,
 * while `isActive` and `onLongPress` pass through unchanged. Other widget props don't reach the
 * tiles.
 */
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import type { Room } from '#/devices/roomsSlice';
import { AirPuvraTile } from '../tiles/AirPuvraTile';
import { GroupTile } from '../tiles/GroupTile';
import { LampTile } from '../tiles/LampTile';
import { VacuumTile } from '../tiles/VacuumTile';
import { AirPuvraWidgetId, VacuumWidgetId } from '../widgets/widgetIds';
import type { WidgetProps } from '../widgets/widgetProps';
import type { Widget } from '../widgets/widgetRegistry';

/** The purifier, and a tile of its own for its light if the user wants one. */
export function AirPuvraDefault({ entity, navigateToDetails: open, ...tile }: WidgetProps<DeviceRecord>) {
  const { isActive, onLongPress } = tile;
  // Shared by both tiles. Only `onPress` differs, because the purifier and its light open
  // different screens. It stays undefined if `navigateToDetails` is missing.
  const frame = { entity, isActive, onLongPress };
  return (
    <>
      <AirPuvraTile {...frame} onPress={open && (() => open(DeviceTypes.PQ3))} />
      {entity.separateDeviceEnabled && (
        <LampTile {...frame} onPress={open && (() => open(DeviceTypes.LIGHT))} />
      )}
    </>
  );
}

/**
 * A vacuum has a single tile, so `navigateToDetails` is passed on as it is, without choosing a
 * device type as the purifier's tiles do.
 */
export const VacuumDefault = ({
  entity,
  navigateToDetails,
  isActive,
  onLongPress,
}: WidgetProps<DeviceRecord>) => (
  <VacuumTile entity={entity} onPress={navigateToDetails} isActive={isActive} onLongPress={onLongPress} />
);

/**
 * Serves rooms as well as groups: either one is passed to the tile as `group`.
 */
const ApplianceGroupDefault = ({
  entity,
  navigateToDetails,
  isActive,
  onLongPress,
}: WidgetProps<DeviceGroup | Room>) => (
  <GroupTile group={entity} onPress={navigateToDetails} isActive={isActive} onLongPress={onLongPress} />
);

/** The home screen's widgets of air purifiers and robot vacuums. */
export const applianceHomeWidgets: Record<string, Widget> = {
  [AirPuvraWidgetId]: { device: AirPuvraDefault, group: ApplianceGroupDefault },
  [VacuumWidgetId]: { device: VacuumDefault, group: ApplianceGroupDefault },
};
