import type { ReactElement } from 'react';
import type { DeviceTypes } from '#/devices/products/deviceTypes';
import { DETAIL_SCREEN_WIDGET_CATEGORY, type WidgetConfig } from '#/devices/products/productConfig';
import { ErrorWidget } from './ErrorWidget';
import type { Entity } from './widgetProps';
import { getGroupWidgetComponent, getWidgetComponent } from './widgetRegistry';

interface DetailWidgetsOptions {
  entity: Entity;
  widgetConfigs: readonly WidgetConfig[];
  isGroup?: boolean;
  deviceType?: DeviceTypes;
}

/** Returns the widgets for the screen of a single device or group, from top to bottom. */
export function getDetailWidgets(options: DetailWidgetsOptions): ReactElement[] {
  const { entity, widgetConfigs, isGroup, deviceType } = options;
  const getComponent = isGroup ? getGroupWidgetComponent : getWidgetComponent;
  const widgets = widgetConfigs
    .filter(({ category }) => category === DETAIL_SCREEN_WIDGET_CATEGORY)
    .flatMap(({ widget }) => getComponent(widget) ?? []);
  if (widgets.length === 0) return [<ErrorWidget key="error" entity={entity} />];
  return widgets.map((Widget, index) => <Widget key={index} entity={entity} deviceType={deviceType} />);
}
