import { type ReactElement, useMemo } from 'react';
import { useSelector } from 'react-redux';
import { getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { holdsDevice } from '#/devices/deviceRef';
import { getDeviceList } from '#/devices/devicesSlice';
import { getRooms, type Room } from '#/devices/roomsSlice';
import { EntityList } from './EntityList';
import { refreshDevices, refreshGroups, refreshRooms } from './refreshLists';
import { UpdateReminder } from './UpdateReminder';

export const DeviceListView = () => (
  <EntityList entities={useSelector(getDeviceList)} onRefresh={refreshDevices} header={<UpdateReminder />} />
);

/** Lists the devices in the order in which they were added to the home. */
export function DeviceListViewInRoom({ room, header }: { room?: Room; header?: ReactElement }) {
  const devices = useSelector(getDeviceList);
  const members = useMemo(
    () => devices.filter(({ localDeviceId }) => room && holdsDevice(room, localDeviceId)),
    [devices, room],
  );
  return <EntityList entities={members} onRefresh={refreshDevices} header={header} />;
}

export const RoomsListView = () => <EntityList entities={useSelector(getRooms)} onRefresh={refreshRooms} />;

export const GroupsListView = () => (
  <EntityList entities={useSelector(getDeviceGroups)} onRefresh={refreshGroups} />
);
