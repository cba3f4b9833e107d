import type { ComponentType } from 'react';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import type { WidgetProps } from './widgetProps';

export type DeviceWidgetComponent = ComponentType<WidgetProps<DeviceRecord>>;
/** Serves device groups and rooms. */
export type GroupWidgetComponent = ComponentType<WidgetProps<DeviceGroup | Room>>;

/** One widget id: what draws a single device, and what draws several. */
export interface Widget {
  device?: DeviceWidgetComponent;
  group?: GroupWidgetComponent;
}

const widgets = new Map<string, Widget>();

/** The rooms of the app add their widgets here, so that no list of devices needs to know them. */
export function registerWidgets(table: Record<string, Widget>): void {
  for (const [id, widget] of Object.entries(table)) widgets.set(id, { ...widgets.get(id), ...widget });
}

export const getWidgetComponent = (id: string): DeviceWidgetComponent | null =>
  widgets.get(id)?.device ?? null;
export const getGroupWidgetComponent = (id: string): GroupWidgetComponent | null =>
  widgets.get(id)?.group ?? null;
