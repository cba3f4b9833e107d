import { type RouteProp, useIsFocused, useRoute } from '@react-navigation/native';
import { useMemo } from 'react';
import { Keyboard } from 'react-native';
import { useSelector } from 'react-redux';
import { ConnectionStatus } from '#/communication/connections/connection';
import { useDeviceConnectionStatus } from '#/communication/connections/connectionReaders';
import { useDebugStore } from '#/core/debugStore';
import type { AppScreens } from '#/core/navigation/navigation';
import type { RoomRoute } from '#/core/navigation/routes';
import { useLeaveWhen } from '#/core/navigation/useLeaveWhen';
import { getDeviceById } from '#/devices/devicesSlice';
import { getDeviceConfigById } from '#/devices/products/deviceConfigSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { isSuccessDeviceConfig } from '#/devices/products/productConfig';
import { DebugView } from '../debug/DebugView';
import { getDetailWidgets } from '../widgets/getDetailWidgets';
import { DetailFrame } from './DetailFrame';
import { DeviceDetailHeader } from './header/DeviceDetailHeader';
import { createDeviceHeader } from './settingsHeader';

const dismissKeyboard = () => Keyboard.dismiss();

export function DeviceDetailsScreen() {
  const { entityId, deviceType } = useRoute<RouteProp<AppScreens, typeof RoomRoute.DEVICE_DETAILS>>().params;
  const device = useSelector(getDeviceById(entityId));
  const stored = useSelector(getDeviceConfigById(device?.productId));
  const config = isSuccessDeviceConfig(stored) ? stored : undefined;
  const connectionStatus = useDeviceConnectionStatus(entityId);
  const isDebug = useDebugStore((store) => store.isDebug);
  // Closes the screen of a purifier's light that is no longer a separate device, but not while its settings are on top.
  const isPurifierLight = deviceType === DeviceTypes.LIGHT && config?.deviceTypeId === DeviceTypes.PQ3;
  useLeaveWhen(useIsFocused() && isPurifierLight && !device?.separateDeviceEnabled);

  const deviceTypeId = config?.deviceTypeId;
  const headerConfig = useMemo(() => createDeviceHeader(entityId, deviceTypeId), [entityId, deviceTypeId]);
  if (!device) return <DetailFrame {...{ entityId, headerConfig }} />;

  const isConnected = connectionStatus === ConnectionStatus.connected;
  const widgetConfigs = config?.widgets ?? [];
  return (
    <DetailFrame
      {...{ entityId, headerConfig }}
      onScreenTap={dismissKeyboard}
      header={<DeviceDetailHeader {...{ device, connectionStatus, deviceType }} />}
      widgets={isConnected && getDetailWidgets({ entity: device, widgetConfigs, deviceType })}
    >
      {isDebug && <DebugView entityId={entityId} />}
    </DetailFrame>
  );
}
