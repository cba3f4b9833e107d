import type { ComponentType } from 'react';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import type { WidgetProps } from './widgetProps';

/** The components for one widget id: one for single devices, and one for device groups and rooms. */
export interface Widget {
  device?: ComponentType<WidgetProps<DeviceRecord>>;
  group?: ComponentType<WidgetProps<DeviceGroup | Room>>;
}

const widgets = new Map<string, Widget>();

/** Registers widgets. `src/app` calls this, so that screens with widgets don't have to import every widget. */
export function registerWidgets(table: Record<string, Widget>): void {
  for (const [id, widget] of Object.entries(table)) widgets.set(id, { ...widgets.get(id), ...widget });
}

/** A widget for devices, or for groups and rooms. Its type accepts any entity, so callers must pass the right kind. */
type WidgetComponent = ComponentType<WidgetProps> | null;

export const getWidgetComponent = (id: string): WidgetComponent =>
  (widgets.get(id)?.device as WidgetComponent | undefined) ?? null;
export const getGroupWidgetComponent = (id: string): WidgetComponent =>
  (widgets.get(id)?.group as WidgetComponent | undefined) ?? null;
