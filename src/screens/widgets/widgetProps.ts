import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { DeviceTypes } from '#/devices/products/deviceTypes';
import type { ProductConfig } from '#/devices/products/productConfig';
import type { Room } from '#/devices/roomsSlice';

export type Entity = DeviceRecord | DeviceGroup | Room;

export interface WidgetProps<E extends Entity = Entity> {
  entity: E;
  /** For an air purifier, `deviceType` selects the purifier or its light. */
  navigateToDetails?(deviceType?: DeviceTypes): void;
  deviceConfig?: ProductConfig;
  isActive?: boolean;
  onLongPress?(): void;
  /** For an air purifier: whether the detail screen is for the purifier or its light. */
  deviceType?: DeviceTypes;
}

export const isRoom = (entity: Entity | null | undefined): entity is Room =>
  !!entity && 'type' in entity && entity.type === 'room';
