import { createNavigationContainerRef } from '@react-navigation/native';
import type {
  AdminRoute,
  AuthRoute,
  DeviceSettingsRoute,
  IntroRoute,
  ModalRoute,
  ProfileRoute,
  RoomRoute,
  Route,
  SettingRoute,
} from './routes';

interface NestedScreen {
  screen: string;
  params?: object;
  /** If false, the screen opens on top of the navigator's first screen. */
  initial?: boolean;
}

/** A screen with parameters adds them where it is defined, as `EditTimerScreen.tsx` does. */
export interface ScreenParams {
  /** The tab to open, and the screen inside it. */
  [Route.TAB]: NestedScreen | undefined;
  [Route.DEVICES_GROUPS_ROOMS]: NestedScreen | undefined;
  [Route.AUTOMATIONS_ROUTINES_TIMERS]: NestedScreen | undefined;
  [Route.SETTING]: NestedScreen | undefined;
}

type ValueOf<Table> = Table extends unknown ? Table[keyof Table] : never;

export type RouteName = ValueOf<
  | typeof Route
  | typeof RoomRoute
  | typeof DeviceSettingsRoute
  | typeof SettingRoute
  | typeof ProfileRoute
  | typeof AdminRoute
  | typeof AuthRoute
  | typeof IntroRoute
  | typeof ModalRoute
>;

/** The parameters of every screen. */
export type AppScreens = {
  [Name in RouteName]: Name extends keyof ScreenParams ? ScreenParams[Name] : undefined;
};

/**
 * Gives code outside the screens access to the navigators. The ref isn't ready until the navigators are rendered for
 * the first time.
 */
export const navigationRef = createNavigationContainerRef<AppScreens>();

type ParamsOf<Name extends RouteName> = undefined extends AppScreens[Name]
  ? [params?: AppScreens[Name]]
  : [params: AppScreens[Name]];

/** Opens a screen from code outside the navigators. Does nothing until the navigators are rendered. */
export function navigate<Name extends RouteName>(name: Name, ...[params]: ParamsOf<Name>): void {
  if (!navigationRef.isReady()) return;
  (navigationRef.navigate as (name: string, params?: object) => void)(name, params);
}
