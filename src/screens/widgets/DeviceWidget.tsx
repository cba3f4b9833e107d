import { memo } from 'react';
import { useSelector } from 'react-redux';
import { navigate } from '#/core/navigation/navigation';
import { RoomRoute } from '#/core/navigation/routes';
import { hasScreen } from '#/core/navigation/screenNames';
import { isDevice } from '#/devices/devicesSlice';
import { getDeviceGroupInfo } from '#/devices/groupRepresentative';
import { getDeviceConfigById } from '#/devices/products/deviceConfigSlice';
import type { DeviceTypes } from '#/devices/products/deviceTypes';
import { HOME_SCREEN_WIDGET_CATEGORY, isSuccessDeviceConfig } from '#/devices/products/productConfig';
import { isLight } from '#/devices/products/productConfigs/localConfigs';
import type { Room } from '#/devices/roomsSlice';
import { ErrorWidget } from './ErrorWidget';
import { LampWidgetId } from './widgetIds';
import { isRoom, type WidgetProps } from './widgetProps';
import { getGroupWidgetComponent, getWidgetComponent } from './widgetRegistry';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [RoomRoute.DEVICE_DETAILS]: { entityId: string; deviceType?: DeviceTypes };
    [RoomRoute.DEVICE_GROUP_DETAILS]: { entityId: string };
    [RoomRoute.ROOM_OVERVIEW]: { room: Room };
  }
}

interface DeviceWidgetProps extends Pick<WidgetProps, 'entity' | 'isActive' | 'onLongPress'> {
  /** The product whose widget is used. By default, the entity's own product. */
  refProductId?: string;
}

/** Renders the home screen widget of an entity's product, or nothing until the product's configuration is loaded. */
export const DeviceWidget = memo(function DeviceWidget({ refProductId, ...props }: DeviceWidgetProps) {
  const { entity } = props;
  const { productId } = isDevice(entity) ? entity : getDeviceGroupInfo(entity);
  const config = useSelector(getDeviceConfigById(refProductId || productId));

  // Only the widgets of lights have a tile for rooms, so rooms without lights use the lamp widget, too.
  if (isRoom(entity) && !entity.devices.some(isLight)) return renderWidget(LampWidgetId, props);
  if (!config && productId !== '') return null;
  const deviceConfig = isSuccessDeviceConfig(config) ? config : undefined;
  const widget = deviceConfig?.widgets.find(({ category }) => category === HOME_SCREEN_WIDGET_CATEGORY);
  return renderWidget(widget?.widget, { ...props, deviceConfig });
});

function renderWidget(id: string | undefined, props: WidgetProps) {
  const getComponent = isDevice(props.entity) ? getWidgetComponent : getGroupWidgetComponent;
  const Widget = (id && getComponent(id)) || ErrorWidget;
  return <Widget {...props} navigateToDetails={getDetailsOpener(props)} />;
}

/**
 * Returns a function that opens the entity's own screen, if the app has one. Even entities without controls have such a
 * screen, for their name and settings.
 */
function getDetailsOpener({ entity }: WidgetProps): WidgetProps['navigateToDetails'] {
  if (isDevice(entity)) {
    const { localDeviceId: entityId } = entity;
    if (!hasScreen(RoomRoute.DEVICE_DETAILS)) return undefined;
    return (deviceType) => navigate(RoomRoute.DEVICE_DETAILS, { entityId, deviceType });
  }
  if (isRoom(entity)) {
    if (!hasScreen(RoomRoute.ROOM_OVERVIEW)) return undefined;
    return () => navigate(RoomRoute.ROOM_OVERVIEW, { room: entity });
  }
  if (!hasScreen(RoomRoute.DEVICE_GROUP_DETAILS)) return undefined;
  return () => navigate(RoomRoute.DEVICE_GROUP_DETAILS, { entityId: entity.id });
}
