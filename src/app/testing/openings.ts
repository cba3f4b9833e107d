import type { AppScreens, RouteName } from '#/core/navigation/navigation';
import {
  AdminRoute,
  AuthRoute,
  DeviceSettingsRoute,
  IntroRoute,
  ModalRoute,
  ProfileRoute,
  RoomRoute,
  Route,
  SettingRoute,
} from '#/core/navigation/routes';
import {
  automation,
  effect,
  evening,
  kitchen,
  lamp,
  purifier,
  routine,
  type Subject,
  scenario,
  strip,
  timer,
  vacuum,
} from './furnishedHome';

/** How a test comes to a screen. */
export interface Opening<Name extends RouteName = RouteName> {
  /** The screen below, which leads there. */
  from?: RouteName;
  /** What the screen shows or changes, and closes without. */
  about?: Subject | null;
  /** What was made there can be saved even when the subject is gone. */
  staysOpen?: boolean;
  /** The tab in which it lies. */
  tab?: RouteName;
  /** Who sees it; otherwise a user with a confirmed address. */
  user?: 'nobody' | 'unconfirmed';
  params?: AppScreens[Name];
}

type OpeningOf<Name extends RouteName> = undefined extends AppScreens[Name]
  ? Opening<Name>
  : Opening<Name> & { params: AppScreens[Name] } & ({ about: Subject | null } | { from: RouteName });

/** A name without a screen, kept for what peers and links may still say. */
const noScreen = null;

const done = () => {};
const header = { overline: 'Overline' };
const { AUTOMATIONS_ROUTINES_TIMERS } = Route;

/**
 * With what each screen is opened. Tests that walk through all of them begin here, and a new name in
 * `routes.ts` wants its line.
 */
export const openings: { readonly [Name in RouteName]: OpeningOf<Name> | typeof noScreen } = {
  [Route.TAB]: {},
  [Route.DEVICES_GROUPS_ROOMS]: {},
  [Route.DEVICE_GROUP_ROOM]: {},
  [RoomRoute.DEVICES]: {},
  [RoomRoute.ROOMS]: {},
  [RoomRoute.GROUPS]: {},
  [Route.AUTOMATIONS_ROUTINES_TIMERS]: {},
  [Route.AUTOMATION_ROUTINE_TIMER]: { tab: AUTOMATIONS_ROUTINES_TIMERS },
  [Route.AUTOMATION]: { tab: AUTOMATIONS_ROUTINES_TIMERS },
  [Route.ROUTINES]: { tab: AUTOMATIONS_ROUTINES_TIMERS },
  [Route.TIMERS]: { tab: AUTOMATIONS_ROUTINES_TIMERS },
  [Route.EXPLORE]: {},
  [Route.SETTING]: {},
  [SettingRoute.SETTING]: { tab: Route.SETTING },
  [Route.HOME]: noScreen,
  [Route.MUSIC_SYNC]: noScreen,

  [RoomRoute.DEVICE_DETAILS]: { params: { entityId: vacuum.localDeviceId }, about: 'vacuum' },
  [RoomRoute.DEVICE_GROUP_DETAILS]: { params: { entityId: evening.id }, about: 'group' },
  [RoomRoute.ROOM_OVERVIEW]: { params: { room: kitchen }, about: 'room' },
  [RoomRoute.INFORMATION]: { params: { entity: lamp }, about: 'lamp' },
  [RoomRoute.UPDATE_REMINDER]: {},
  [RoomRoute.ROOM_ICONS]: noScreen,

  [DeviceSettingsRoute.LIGHT_SETTINGS]: { params: { entity: strip }, about: 'strip' },
  [DeviceSettingsRoute.LENGTH_DETECTION]: { from: DeviceSettingsRoute.LIGHT_SETTINGS },
  [DeviceSettingsRoute.POWER_ON_BEHAVIOR]: { params: { entity: lamp }, about: 'lamp' },
  [DeviceSettingsRoute.MUSIC_SYNC_ADVANCE_SETTINGS]: { params: { entity: lamp }, about: 'lamp' },
  [DeviceSettingsRoute.VACUUM_SETTINGS]: { params: { entity: vacuum }, about: 'vacuum' },
  [DeviceSettingsRoute.HISTORY]: { params: { entity: vacuum }, about: 'vacuum' },
  [DeviceSettingsRoute.NOTIFICATIONS]: { params: { entity: vacuum }, about: 'vacuum' },
  [DeviceSettingsRoute.MAINTENANCE]: { params: { entity: vacuum }, about: 'vacuum' },
  [DeviceSettingsRoute.MAINTENANCE_DETAIL]: {
    params: { selectedItem: 'filter', localDeviceId: vacuum.localDeviceId },
    about: 'vacuum',
  },
  [DeviceSettingsRoute.AIR_PUVRA_SETTINGS]: { params: { entity: purifier }, about: 'purifier' },
  [DeviceSettingsRoute.AIR_PUVRA_FILTER_DETAIL]: { params: { entity: purifier }, about: 'purifier' },
  [DeviceSettingsRoute.LOYALTY_PROGRAM]: { from: DeviceSettingsRoute.AIR_PUVRA_FILTER_DETAIL },
  [DeviceSettingsRoute.ROOM_SETTINGS]: { params: { entityId: kitchen.id }, about: 'room' },
  [DeviceSettingsRoute.GROUP_SETTINGS]: { params: { entityId: evening.id }, about: 'group' },

  [ModalRoute.ERROR]: {
    params: { error: 'FAULT_WHEEL', localDeviceId: vacuum.localDeviceId },
    about: 'vacuum',
  },
  [ModalRoute.WARNING]: { params: { warning: 'DUST_TANK' }, from: RoomRoute.DEVICE_DETAILS },
  [ModalRoute.SCAN_NEW_FILTER]: { params: { localDeviceId: purifier.localDeviceId }, about: 'purifier' },
  [ModalRoute.SCAN_NOW]: { params: { localDeviceId: purifier.localDeviceId }, about: 'purifier' },
  [ModalRoute.FILTER_FOUND]: { params: {}, from: ModalRoute.SCAN_NOW },
  [ModalRoute.FILTER_NOT_FOUND]: { from: ModalRoute.SCAN_NOW },
  [ModalRoute.FILTER_CHANGE_COMPLETED]: { from: ModalRoute.SCAN_NOW },

  [ModalRoute.ADD_ROOM]: {},
  [ModalRoute.ROOM_EDIT]: { params: { room: kitchen }, about: 'room' },
  [ModalRoute.ROOM_SELECT_ICON]: { params: {}, from: ModalRoute.ROOM_EDIT },
  [ModalRoute.ADD_DEVICE_GROUP]: {},
  [ModalRoute.EDIT_DEVICE_GROUP]: { params: { id: evening.id }, about: 'group' },
  [ModalRoute.LIST]: {
    params: { header: { headline: 'Headline' }, list: [{ label: 'Row', onPress: done }] },
    from: DeviceSettingsRoute.LIGHT_SETTINGS,
  },

  [ModalRoute.ADD_ROUTINE]: {},
  [ModalRoute.EDIT_ROUTINES]: { params: { routineId: routine.id, deviceCount: 1 }, about: 'routine' },
  [ModalRoute.ADD_TIMER]: {},
  [ModalRoute.EDIT_TIMER]: { params: { timerId: timer.id, deviceCount: 1 }, about: 'timer' },
  [ModalRoute.EDIT_TASK]: { params: { task: routine.tasks[0], header }, from: ModalRoute.EDIT_ROUTINES },
  [ModalRoute.SELECT_DEVICES]: {
    params: { header, handleSelectDevices: done, handleSelectDeviceGroups: done, handleSelectRooms: done },
    from: ModalRoute.EDIT_TASK,
  },
  [ModalRoute.SELECT_SCENE]: {
    params: { header, handleSelectScene: done, isAllDevicesRgb: true },
    from: ModalRoute.EDIT_TASK,
  },
  [ModalRoute.SELECT_SCENARIO]: {
    params: { header, handleSelectScenario: done },
    from: ModalRoute.EDIT_TASK,
  },

  [ModalRoute.ADD_AUTOMATION]: {},
  [ModalRoute.EDIT_AUTOMATION]: {
    params: { automationId: automation.id, deviceCount: 1 },
    about: 'automation',
    staysOpen: true,
  },
  [ModalRoute.EDIT_TRIGGER]: { params: { handleSubmitTrigger: done }, from: ModalRoute.EDIT_AUTOMATION },
  [ModalRoute.EDIT_CONDITION]: { params: { handleSubmitCondition: done }, from: ModalRoute.EDIT_AUTOMATION },
  [ModalRoute.EDIT_ACTION]: {
    params: { handleSubmitAction: done, action: automation.actions[0] },
    from: ModalRoute.EDIT_AUTOMATION,
  },
  [ModalRoute.SELECT_COLOR]: { params: { header, handleSelectColor: done }, from: ModalRoute.EDIT_ACTION },
  [ModalRoute.SELECT_COLOR_TEMPERATURE]: {
    params: { header, handleSelectColorTemperature: done, isAllDevicesOther: true },
    from: ModalRoute.EDIT_ACTION,
  },

  [ModalRoute.ADD_EFFECT]: { params: { rgb_cwww: true }, about: null },
  [ModalRoute.EDIT_EFFECT]: { params: { effectId: effect.id }, about: 'effect', staysOpen: true },
  [ModalRoute.IMPORT_EFFECT]: { params: { handleSelectScene: done }, from: ModalRoute.EDIT_EFFECT },
  [ModalRoute.SELECT_SOUNDS]: { params: { handleAudioAction: done }, from: ModalRoute.EDIT_EFFECT },
  [ModalRoute.ADD_AIR_PUVRA_SCENE]: {},
  [ModalRoute.EDIT_AIR_PUVRA_SCENE]: {
    params: { scenarioId: scenario.id },
    about: 'effect',
    staysOpen: true,
  },
  [ModalRoute.SELECT_SCENE_ICON]: {
    params: { selectedIcon: 'scene_star' },
    from: ModalRoute.EDIT_AIR_PUVRA_SCENE,
  },

  [ModalRoute.WELCOME_MUSIC_SYNC]: {},
  [ModalRoute.MUSIC_SYNC]: {},
  [ModalRoute.MUSIC_SYNC_APP_ADVANCED_SETTINGS]: {},
  [ModalRoute.MUSIC_SYNC_DEVICE_ADVANCED_SETTINGS_SHORTCUT]: {
    params: { device: lamp },
    from: ModalRoute.MUSIC_SYNC,
    about: 'lamp',
  },

  [ModalRoute.ONBOARDING]: {},
  [ModalRoute.FACTORY_RESET_INFO]: {},
  [ModalRoute.FACTORY_RESET_INFO_DETAIL]: { params: { selectedProduct: 'lighting' }, about: null },
  [ModalRoute.TERMS_OF_USE]: {},
  [ModalRoute.PRIVACY_POLICY]: {},

  [ProfileRoute.PROFIL]: {},
  [ProfileRoute.EDIT]: {},
  [ProfileRoute.CHANGE_PASSWORD]: {},
  [ProfileRoute.FORGOT_PASSWORD]: {},
  [SettingRoute.ABOUT]: {},
  [SettingRoute.ALEXA]: {},
  [SettingRoute.GOOGLE_ASSISTANT]: {},
  [SettingRoute.LANGUAGE]: {},
  [SettingRoute.UPDATES]: {},
  [SettingRoute.DARK_MODE]: {},
  [SettingRoute.LIST]: {
    params: { header: { headline: 'Headline' }, list: [{ label: 'Row', onPress: done }] },
    about: null,
  },
  [AdminRoute.ADMIN]: {},
  [AdminRoute.VIRTUAL_DEVICE]: {},
  [AdminRoute.UPDATES]: {},
  [AdminRoute.LOCAL_API_CONFIG]: {
    params: { ipAdress: '127.0.0.1', mqttPort: '1883', port: '3000' },
    about: null,
  },
  [AdminRoute.LOG]: {},

  [AuthRoute.AUTH]: { user: 'nobody' },
  [IntroRoute.INTRO]: { user: 'nobody' },
  [IntroRoute.HOME]: { user: 'nobody' },
  [IntroRoute.SWITCH]: { user: 'nobody' },
  [IntroRoute.CONNECT]: { user: 'nobody' },
  [IntroRoute.ENJOY]: { user: 'nobody' },
  [AuthRoute.LOGIN]: { user: 'nobody' },
  [AuthRoute.REGISTER]: { user: 'nobody' },
  [AuthRoute.FORGOT_PASSWORD]: { user: 'nobody' },
  [AuthRoute.VERIFY]: { user: 'unconfirmed' },

  // The phone has no spoken shortcuts.
  [SettingRoute.SIRI_SHORTCUTS]: noScreen,
  [SettingRoute.ADD_SIRI_SHORTCUT]: noScreen,
  [ModalRoute.SIRI_SELECT_DEVICES]: noScreen,
  [SettingRoute.PRIVACY_POLICY]: noScreen,
  [SettingRoute.TERMS_OF_USE]: noScreen,
  [SettingRoute.REGISTER]: noScreen,
  [SettingRoute.MUSIC_SYNC]: noScreen,
  [ModalRoute.REGISTER]: noScreen,
  [ModalRoute.CHANGE_PASSWORD]: noScreen,
  [ModalRoute.LOGIN]: noScreen,
  [ModalRoute.CONGRATULATION]: noScreen,
  [ModalRoute.FORGOT_PASSWORD]: noScreen,
  [ModalRoute.LIST_EDIT]: noScreen,
  [ModalRoute.REQUIRE_ACCOUNT]: noScreen,
  [ModalRoute.EMAIL_VERIFICATION]: noScreen,
};
