import type { RouteName } from '#/core/navigation/navigation';
import { ModalRoute, RoomRoute, Route } from '#/core/navigation/routes';
import { hasScreen } from '#/core/navigation/screenNames';

export interface MenuEntryInfo {
  label: string;
  icon: string;
  opens: RouteName;
}

const atHome: MenuEntryInfo[] = [
  { label: 'menu:add_device', icon: 'add_device', opens: ModalRoute.ONBOARDING },
  { label: 'menu:add_room', icon: 'add_room', opens: ModalRoute.ADD_ROOM },
  { label: 'menu:add_group', icon: 'add_group', opens: ModalRoute.ADD_DEVICE_GROUP },
];

/** A routine follows the clock, a timer counts down: that is what their pictures show. */
const atSchedules: MenuEntryInfo[] = [
  { label: 'menu:add_automation', icon: 'add_automation', opens: ModalRoute.ADD_AUTOMATION },
  { label: 'menu:add_routine', icon: 'add_timer', opens: ModalRoute.ADD_ROUTINE },
  { label: 'menu:add_timer', icon: 'add_routine', opens: ModalRoute.ADD_TIMER },
];

/** What can be created from a screen of this name. */
export const getMenuEntries = (routeName: string): MenuEntryInfo[] =>
  (routeName === Route.DEVICE_GROUP_ROOM || routeName === RoomRoute.ROOM_OVERVIEW
    ? atHome
    : atSchedules
  ).filter(({ opens }) => hasScreen(opens));
