import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { DeviceTypes } from '#/devices/products/deviceTypes';
import type { ProductConfig } from '#/devices/products/productConfig';
import type { Room } from '#/devices/roomsSlice';

/** What a widget can stand for. */
export type Entity = DeviceRecord | DeviceGroup | Room;

/** What every widget is given, whichever product configuration has named it. */
export interface WidgetProps<E extends Entity = Entity> {
  entity: E;
  /** Opens the entity's own screen; a product with two sides says which one it means. */
  navigateToDetails?(deviceType?: DeviceTypes): void;
  deviceConfig?: ProductConfig;
  isActive?: boolean;
  onLongPress?(): void;
  /** The side of the product that a detail screen shows. */
  deviceType?: DeviceTypes;
}

export const isRoom = (entity: Entity | null | undefined): entity is Room =>
  !!entity && 'type' in entity && entity.type === 'room';
