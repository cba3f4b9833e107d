import { useIsFocused } from '@react-navigation/native';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSelector } from 'react-redux';
import { getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { getDeviceListLength } from '#/devices/devicesSlice';
import { getRooms } from '#/devices/roomsSlice';
import { EmptyListView, Location } from '#/ui/emptyList/EmptyListView';
import { DeviceListView, GroupsListView, RoomsListView } from './homeLists';
import { refreshDevices, refreshGroups, refreshRooms } from './refreshLists';

interface HomeTabProps {
  location: Location;
  isEmpty: boolean;
  onRefresh(): void;
  /** The list, which is shown only if it isn't empty. */
  children: ReactNode;
}

function HomeTab({ location, isEmpty, onRefresh, children }: HomeTabProps) {
  // Tabs that aren't open are rendered off-screen, and must not get the keyboard focus.
  const inert = !useIsFocused();
  return (
    <View {...{ inert }} style={styles.tab}>
      {isEmpty ? <EmptyListView location={location} onRefresh={onRefresh} /> : children}
    </View>
  );
}

export const RoomsScreen = () => (
  <HomeTab location={Location.rooms} isEmpty={useSelector(getRooms).length === 0} onRefresh={refreshRooms}>
    <RoomsListView />
  </HomeTab>
);

export const GroupsScreen = () => (
  <HomeTab
    location={Location.groups}
    isEmpty={useSelector(getDeviceGroups).length === 0}
    onRefresh={refreshGroups}
  >
    <GroupsListView />
  </HomeTab>
);

export const DevicesScreen = () => (
  <HomeTab
    location={Location.devices}
    isEmpty={useSelector(getDeviceListLength) === 0}
    onRefresh={refreshDevices}
  >
    <DeviceListView />
  </HomeTab>
);

const styles = StyleSheet.create({ tab: { flex: 1 } });
