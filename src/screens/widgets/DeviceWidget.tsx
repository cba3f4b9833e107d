import { memo } from 'react';
import { useSelector } from 'react-redux';
import { navigate } from '#/core/navigation/navigation';
import { RoomRoute } from '#/core/navigation/routes';
import { hasScreen } from '#/core/navigation/screenNames';
import { isDevice } from '#/devices/devicesSlice';
import { getDeviceGroupInfo } from '#/devices/groupRepresentative';
import { getDeviceConfigById } from '#/devices/products/deviceConfigSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import {
  HOME_SCREEN_WIDGET_CATEGORY,
  isSuccessDeviceConfig,
  type StoredDeviceConfig,
} from '#/devices/products/productConfig';
import type { Room } from '#/devices/roomsSlice';
import { ErrorWidget } from './ErrorWidget';
import { LampWidgetId } from './widgetIds';
import { type Entity, isRoom, type WidgetProps } from './widgetProps';
import { getGroupWidgetComponent, getWidgetComponent } from './widgetRegistry';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [RoomRoute.DEVICE_DETAILS]: { entityId: string; deviceType?: DeviceTypes };
    [RoomRoute.DEVICE_GROUP_DETAILS]: { entityId: string };
    [RoomRoute.ROOM_OVERVIEW]: { room: Room };
  }
}

interface DeviceWidgetProps extends Pick<WidgetProps, 'entity' | 'isActive' | 'onLongPress'> {
  /** Stands in for the entity's own product. */
  refProductId?: string;
}

/** The widget that an entity's product names for the home screen; nothing while the product is unknown. */
export const DeviceWidget = memo(function DeviceWidget({ refProductId, ...props }: DeviceWidgetProps) {
  const { entity } = props;
  const group = isDevice(entity) ? undefined : getDeviceGroupInfo(entity);
  const productId = refProductId || (isDevice(entity) ? entity.productId : group?.productId);
  const config = useSelector(getDeviceConfigById(productId));
  const navigateToDetails = getOpener(entity);

  if (isRoom(entity) && group?.deviceType !== DeviceTypes.LIGHT) {
    const RoomWidget = getGroupWidgetComponent(LampWidgetId);
    return RoomWidget && <RoomWidget {...props} entity={entity} navigateToDetails={navigateToDetails} />;
  }
  if (!config) return null;
  const widget = {
    ...props,
    navigateToDetails,
    deviceConfig: isSuccessDeviceConfig(config) ? config : undefined,
  };
  const id = findHomeWidget(config);
  if (isDevice(entity)) {
    const Widget = getWidgetComponent(id);
    return Widget ? <Widget {...widget} entity={entity} /> : <ErrorWidget entity={entity} />;
  }
  const Widget = getGroupWidgetComponent(id);
  return Widget ? <Widget {...widget} entity={entity} /> : <ErrorWidget entity={entity} />;
});

const findHomeWidget = (config: StoredDeviceConfig): string =>
  (isSuccessDeviceConfig(config) &&
    config.widgets.find(({ category }) => category === HOME_SCREEN_WIDGET_CATEGORY)?.widget) ||
  '';

/** Opens the entity's own screen, where the app has it. */
function getOpener(entity: Entity): WidgetProps['navigateToDetails'] {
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
