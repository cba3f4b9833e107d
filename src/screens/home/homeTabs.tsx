import { useSelector } from 'react-redux';
import { getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { getDeviceListLength } from '#/devices/devicesSlice';
import { getRooms } from '#/devices/roomsSlice';
import { EmptyListView, Location } from '#/ui/emptyList/EmptyListView';
import { DeviceListView, GroupsListView, RoomsListView } from './homeLists';

export const RoomsScreen = () =>
  useSelector(getRooms).length > 0 ? <RoomsListView /> : <EmptyListView location={Location.rooms} />;

export const GroupsScreen = () =>
  useSelector(getDeviceGroups).length > 0 ? <GroupsListView /> : <EmptyListView location={Location.groups} />;

export const DevicesScreen = () =>
  useSelector(getDeviceListLength) > 0 ? <DeviceListView /> : <EmptyListView location={Location.devices} />;
