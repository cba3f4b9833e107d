import type { RouteName } from '#/core/navigation/navigation';
import { ModalRoute, RoomRoute, Route } from '#/core/navigation/routes';
import { hasScreen } from '#/core/navigation/screenNames';

export interface MenuEntryInfo {
  label: string;
  icon: string;
  route: RouteName;
}

const homeEntries: MenuEntryInfo[] = [
  { label: 'menu:add_device', icon: 'add_device', route: ModalRoute.ONBOARDING },
  { label: 'menu:add_room', icon: 'add_room', route: ModalRoute.ADD_ROOM },
  { label: 'menu:add_group', icon: 'add_group', route: ModalRoute.ADD_DEVICE_GROUP },
];

/** The icons are right, although their names look swapped: `add_timer` shows a clock, `add_routine` a countdown. */
const scheduleEntries: MenuEntryInfo[] = [
  { label: 'menu:add_automation', icon: 'add_automation', route: ModalRoute.ADD_AUTOMATION },
  { label: 'menu:add_routine', icon: 'add_timer', route: ModalRoute.ADD_ROUTINE },
  { label: 'menu:add_timer', icon: 'add_routine', route: ModalRoute.ADD_TIMER },
];

export const getMenuEntries = (routeName: string): MenuEntryInfo[] =>
  (routeName === Route.DEVICE_GROUP_ROOM || routeName === RoomRoute.ROOM_OVERVIEW
    ? homeEntries
    : scheduleEntries
  ).filter(({ route }) => hasScreen(route));
