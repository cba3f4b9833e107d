import { type RouteProp, useRoute } from '@react-navigation/native';
import { useMemo } from 'react';
import { useSelector } from 'react-redux';
import { ConnectionStatus } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { getEntity, getTargets } from '#/control/groups/groupMembers';
import type { AppScreens } from '#/core/navigation/navigation';
import type { RoomRoute } from '#/core/navigation/routes';
import { ownEntry } from '#/core/ownEntry';
import { getRoomById } from '#/devices/roomsSlice';
import { getDetailWidgets } from '../widgets/getDetailWidgets';
import { DetailFrame } from './DetailFrame';
import { DeviceGroupDetailHeader } from './header/DeviceGroupDetailHeader';
import { createGroupHeader, roomControlsHeader } from './settingsHeader';
import { useMutualWidgets } from './useMutualWidgets';

/** Controls the devices of a group, or the lights of a room, together. */
export function DeviceGroupDetailsScreen() {
  const { entityId } = useRoute<RouteProp<AppScreens, typeof RoomRoute.DEVICE_GROUP_DETAILS>>().params;
  const entity = useSelector(getEntity(entityId));
  const isRoom = useSelector(getRoomById(entityId)) !== undefined;
  const widgetConfigs = useMutualWidgets(entity?.devices);
  // Some devices, such as white lamps and LED shields, have only the power switch in common, which is in the header.
  const hasCommonControls = widgetConfigs !== undefined && widgetConfigs.length > 0;
  const targets = entity && getTargets(entity);
  const isConnected = useConnectionStore(({ connections }) =>
    targets?.some(
      ({ localDeviceId }) => ownEntry(connections, localDeviceId)?.status === ConnectionStatus.connected,
    ),
  );
  const headerConfig = useMemo(
    () => (isRoom ? roomControlsHeader : createGroupHeader(entityId)),
    [isRoom, entityId],
  );
  return (
    <DetailFrame
      {...{ entityId, headerConfig }}
      header={entity && <DeviceGroupDetailHeader group={entity} />}
      widgets={
        entity &&
        isConnected &&
        hasCommonControls &&
        getDetailWidgets({ entity, widgetConfigs, isGroup: true })
      }
    />
  );
}
