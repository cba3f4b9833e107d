import { useIsFocused } from '@react-navigation/native';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { getDeviceListLength } from '#/devices/devicesSlice';
import { getRooms } from '#/devices/roomsSlice';
import { EmptyListView, Location } from '#/ui/emptyList/EmptyListView';
import { DeviceListView, GroupsListView, RoomsListView } from './homeLists';

/** Beside the visible tab lie the others, where the keyboard must not get lost. */
const Page = ({ children }: { children: ReactNode }) => (
  <View {...{ inert: !useIsFocused() }} style={{ flex: 1 }}>
    {children}
  </View>
);

export const RoomsScreen = () => (
  <Page>
    {useSelector(getRooms).length > 0 ? <RoomsListView /> : <EmptyListView location={Location.rooms} />}
  </Page>
);

export const GroupsScreen = () => (
  <Page>
    {useSelector(getDeviceGroups).length > 0 ? (
      <GroupsListView />
    ) : (
      <EmptyListView location={Location.groups} />
    )}
  </Page>
);

export const DevicesScreen = () => (
  <Page>
    {useSelector(getDeviceListLength) > 0 ? (
      <DeviceListView />
    ) : (
      <EmptyListView location={Location.devices} />
    )}
  </Page>
);
