import type { ComponentType } from 'react';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import type { WidgetProps } from './widgetProps';

/** One widget id: what draws a single device, and what draws a device group or a room. */
export interface Widget {
  device?: ComponentType<WidgetProps<DeviceRecord>>;
  group?: ComponentType<WidgetProps<DeviceGroup | Room>>;
}

const widgets = new Map<string, Widget>();

/** `src/app` adds the widgets here, so that no list of devices needs to know them. */
export function registerWidgets(table: Record<string, Widget>): void {
  for (const [id, widget] of Object.entries(table)) widgets.set(id, { ...widgets.get(id), ...widget });
}

/** Whoever asks hands the widget the kind of entity that was asked for. */
type WidgetComponent = ComponentType<WidgetProps> | null;

export const getWidgetComponent = (id: string): WidgetComponent =>
  (widgets.get(id)?.device as WidgetComponent | undefined) ?? null;
export const getGroupWidgetComponent = (id: string): WidgetComponent =>
  (widgets.get(id)?.group as WidgetComponent | undefined) ?? null;
