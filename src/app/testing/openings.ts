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
  type RecordKind,
  routine,
  scenario,
  strip,
  timer,
  vacuum,
} from './sampleHome';

/** How a test opens a screen, and what the user sees if another phone removes the screen's record. */
interface Opening {
  /** The screen or tab from which this one is opened. By default, the app's first screen. */
  from?: RouteName;
  /** Who sees the screen. By default, a user with a confirmed address. */
  user?: 'nobody' | 'unconfirmed';
  params?: object;
  /** Whether the screen has no heading that could get the focus. */
  lacksHeading?: boolean;
  /**
   * The record that the screen belongs to, if any. If the record is removed, the screen closes. The form for a task, for
   * example, belongs to a routine.
   */
  record?: RecordKind | undefined;
  /** Whether the screen stays open without its record, because the user's changes can still be saved. */
  staysOpen?: boolean;
}

/** Screens with parameters have to name their record, or undefined. */
type OpeningOf<Name extends RouteName> = undefined extends AppScreens[Name]
  ? Opening & { params?: AppScreens[Name] }
  : Opening & { params: AppScreens[Name]; record: RecordKind | undefined };

/** Marks a route name without a screen. */
const noScreen = null;

const done = () => {};
const header = { overline: 'Overline' };

/** How to open each screen. New names in `routes.ts` need a line here. */
const openings: { readonly [Name in RouteName]: OpeningOf<Name> | typeof noScreen } = {
  [RoomRoute.DEVICES]: {},
  [RoomRoute.ROOMS]: {},
  [RoomRoute.GROUPS]: {},
  [Route.AUTOMATION]: { from: Route.AUTOMATIONS_ROUTINES_TIMERS },
  [Route.ROUTINES]: { from: Route.AUTOMATIONS_ROUTINES_TIMERS },
  [Route.TIMERS]: { from: Route.AUTOMATIONS_ROUTINES_TIMERS },
  [Route.EXPLORE]: {},
  [SettingRoute.SETTING]: { from: Route.SETTING },

  [RoomRoute.DEVICE_DETAILS]: { params: { entityId: vacuum.localDeviceId }, record: 'vacuum' },
  [RoomRoute.DEVICE_GROUP_DETAILS]: { params: { entityId: evening.id }, record: 'group' },
  [RoomRoute.ROOM_OVERVIEW]: { params: { room: kitchen }, record: 'room' },
  [RoomRoute.INFORMATION]: { params: { entity: lamp }, record: 'lamp' },
  [RoomRoute.UPDATE_REMINDER]: {},

  [DeviceSettingsRoute.LIGHT_SETTINGS]: { params: { entity: strip }, record: 'strip' },
  [DeviceSettingsRoute.LENGTH_DETECTION]: { from: DeviceSettingsRoute.LIGHT_SETTINGS, record: 'strip' },
  [DeviceSettingsRoute.POWER_ON_BEHAVIOR]: { params: { entity: lamp }, record: 'lamp' },
  [DeviceSettingsRoute.MUSIC_SYNC_ADVANCE_SETTINGS]: { params: { entity: lamp }, record: 'lamp' },
  [DeviceSettingsRoute.VACUUM_SETTINGS]: { params: { entity: vacuum }, record: 'vacuum' },
  [DeviceSettingsRoute.HISTORY]: { params: { entity: vacuum }, record: 'vacuum' },
  [DeviceSettingsRoute.NOTIFICATIONS]: { params: { entity: vacuum }, record: 'vacuum' },
  [DeviceSettingsRoute.MAINTENANCE]: { params: { entity: vacuum }, record: 'vacuum' },
  [DeviceSettingsRoute.MAINTENANCE_DETAIL]: {
    params: { selectedItem: 'filter', localDeviceId: vacuum.localDeviceId },
    record: 'vacuum',
  },
  [DeviceSettingsRoute.AIR_PUVRA_SETTINGS]: { params: { entity: purifier }, record: 'purifier' },
  [DeviceSettingsRoute.AIR_PUVRA_FILTER_DETAIL]: { params: { entity: purifier }, record: 'purifier' },
  [DeviceSettingsRoute.LOYALTY_PROGRAM]: {
    from: DeviceSettingsRoute.AIR_PUVRA_FILTER_DETAIL,
    record: 'purifier',
  },
  [DeviceSettingsRoute.ROOM_SETTINGS]: { params: { entityId: kitchen.id }, record: 'room' },
  [DeviceSettingsRoute.GROUP_SETTINGS]: { params: { entityId: evening.id }, record: 'group' },

  [ModalRoute.ERROR]: {
    params: { error: 'FAULT_WHEEL', localDeviceId: vacuum.localDeviceId },
    record: 'vacuum',
  },
  [ModalRoute.WARNING]: {
    params: { warning: 'DUST_TANK' },
    from: RoomRoute.DEVICE_DETAILS,
    record: 'vacuum',
  },
  [ModalRoute.SCAN_NEW_FILTER]: { params: { localDeviceId: purifier.localDeviceId }, record: 'purifier' },
  [ModalRoute.SCAN_NOW]: { params: { localDeviceId: purifier.localDeviceId }, record: 'purifier' },
  [ModalRoute.FILTER_FOUND]: { params: {}, from: ModalRoute.SCAN_NOW, record: 'purifier' },
  [ModalRoute.FILTER_NOT_FOUND]: { from: ModalRoute.SCAN_NOW, record: 'purifier' },
  [ModalRoute.FILTER_CHANGE_COMPLETED]: { from: ModalRoute.SCAN_NOW, record: 'purifier' },

  [ModalRoute.ADD_ROOM]: {},
  [ModalRoute.ROOM_EDIT]: { params: { room: kitchen }, record: 'room' },
  [ModalRoute.ROOM_SELECT_ICON]: { params: {}, from: ModalRoute.ROOM_EDIT, record: 'room' },
  [ModalRoute.ADD_DEVICE_GROUP]: {},
  [ModalRoute.EDIT_DEVICE_GROUP]: { params: { id: evening.id }, record: 'group' },
  [ModalRoute.LIST]: {
    params: { header: { headline: 'Headline' }, list: [{ label: 'Row', onPress: done }] },
    from: DeviceSettingsRoute.LIGHT_SETTINGS,
    record: 'strip',
  },

  [ModalRoute.ADD_ROUTINE]: {},
  [ModalRoute.EDIT_ROUTINES]: { params: { routineId: routine.id, deviceCount: 1 }, record: 'routine' },
  [ModalRoute.ADD_TIMER]: {},
  [ModalRoute.EDIT_TIMER]: { params: { timerId: timer.id, deviceCount: 1 }, record: 'timer' },
  [ModalRoute.EDIT_TASK]: {
    params: { task: routine.tasks[0], header },
    from: ModalRoute.EDIT_ROUTINES,
    record: 'routine',
  },
  [ModalRoute.SELECT_DEVICES]: {
    params: { header, handleSelectDevices: done, handleSelectDeviceGroups: done, handleSelectRooms: done },
    from: ModalRoute.EDIT_TASK,
    record: 'routine',
  },
  [ModalRoute.SELECT_SCENE]: {
    params: { header, handleSelectScene: done, isAllDevicesRgb: true },
    from: ModalRoute.EDIT_TASK,
    record: 'routine',
  },
  [ModalRoute.SELECT_SCENARIO]: {
    params: { header, handleSelectScenario: done },
    from: ModalRoute.EDIT_TASK,
    record: 'routine',
  },

  [ModalRoute.ADD_AUTOMATION]: {},
  [ModalRoute.EDIT_AUTOMATION]: {
    params: { automationId: automation.id, deviceCount: 1 },
    record: 'automation',
    staysOpen: true,
  },
  [ModalRoute.EDIT_TRIGGER]: {
    params: { handleSubmitTrigger: done },
    from: ModalRoute.EDIT_AUTOMATION,
    record: 'automation',
    staysOpen: true,
  },
  [ModalRoute.EDIT_CONDITION]: {
    params: { handleSubmitCondition: done },
    from: ModalRoute.EDIT_AUTOMATION,
    record: 'automation',
    staysOpen: true,
  },
  [ModalRoute.EDIT_ACTION]: {
    params: { handleSubmitAction: done, action: automation.actions[0] },
    from: ModalRoute.EDIT_AUTOMATION,
    record: 'automation',
    staysOpen: true,
  },
  [ModalRoute.SELECT_COLOR]: {
    params: { header, handleSelectColor: done },
    from: ModalRoute.EDIT_ACTION,
    record: 'automation',
    staysOpen: true,
  },
  [ModalRoute.SELECT_COLOR_TEMPERATURE]: {
    params: { header, handleSelectColorTemperature: done, isAllDevicesOther: true },
    from: ModalRoute.EDIT_ACTION,
    record: 'automation',
    staysOpen: true,
  },

  [ModalRoute.ADD_EFFECT]: { params: { rgb_cwww: true }, record: undefined },
  [ModalRoute.EDIT_EFFECT]: { params: { effectId: effect.id }, record: 'effect', staysOpen: true },
  [ModalRoute.IMPORT_EFFECT]: {
    params: { handleSelectScene: done },
    from: ModalRoute.EDIT_EFFECT,
    record: 'effect',
    staysOpen: true,
  },
  [ModalRoute.SELECT_SOUNDS]: {
    params: { handleAudioAction: done },
    from: ModalRoute.EDIT_EFFECT,
    record: 'effect',
    staysOpen: true,
  },
  [ModalRoute.ADD_AIR_PUVRA_SCENE]: {},
  [ModalRoute.EDIT_AIR_PUVRA_SCENE]: {
    params: { scenarioId: scenario.id },
    record: 'effect',
    staysOpen: true,
  },
  [ModalRoute.SELECT_SCENE_ICON]: {
    params: { selectedIcon: 'scene_star' },
    from: ModalRoute.EDIT_AIR_PUVRA_SCENE,
    record: 'effect',
    staysOpen: true,
  },

  [ModalRoute.WELCOME_MUSIC_SYNC]: {},
  [ModalRoute.MUSIC_SYNC]: {},
  [ModalRoute.MUSIC_SYNC_APP_ADVANCED_SETTINGS]: {},
  [ModalRoute.MUSIC_SYNC_DEVICE_ADVANCED_SETTINGS_SHORTCUT]: {
    params: { device: lamp },
    record: 'lamp',
  },

  [ModalRoute.ONBOARDING]: {},
  [ModalRoute.FACTORY_RESET_INFO]: {},
  [ModalRoute.FACTORY_RESET_INFO_DETAIL]: { params: { selectedProduct: 'lighting' }, record: undefined },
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
    record: undefined,
  },
  [AdminRoute.ADMIN]: {},
  [AdminRoute.VIRTUAL_DEVICE]: {},
  [AdminRoute.UPDATES]: {},
  [AdminRoute.LOCAL_API_CONFIG]: {
    params: { ipAdress: '127.0.0.1', mqttPort: '1883', port: '3000' },
    record: undefined,
    lacksHeading: true,
  },
  [AdminRoute.LOG]: {},

  [IntroRoute.HOME]: { user: 'nobody' },
  [IntroRoute.SWITCH]: { user: 'nobody' },
  [IntroRoute.CONNECT]: { user: 'nobody' },
  [IntroRoute.ENJOY]: { user: 'nobody' },
  [AuthRoute.LOGIN]: { user: 'nobody' },
  [AuthRoute.REGISTER]: { user: 'nobody' },
  [AuthRoute.FORGOT_PASSWORD]: { user: 'nobody' },
  [AuthRoute.VERIFY]: { user: 'unconfirmed' },

  // Only phones with a service for spoken shortcuts have these screens.
  [SettingRoute.SIRI_SHORTCUTS]: noScreen,
  [SettingRoute.ADD_SIRI_SHORTCUT]: noScreen,
  [ModalRoute.SIRI_SELECT_DEVICES]: noScreen,

  // These contain the screens above.
  [Route.TAB]: noScreen,
  [Route.DEVICES_GROUPS_ROOMS]: noScreen,
  [Route.DEVICE_GROUP_ROOM]: noScreen,
  [Route.AUTOMATIONS_ROUTINES_TIMERS]: noScreen,
  [Route.AUTOMATION_ROUTINE_TIMER]: noScreen,
  [Route.SETTING]: noScreen,
  [AuthRoute.AUTH]: noScreen,
  [IntroRoute.INTRO]: noScreen,

  // Other clients and links may still use these names.
  [Route.HOME]: noScreen,
  [Route.MUSIC_SYNC]: noScreen,
  [RoomRoute.ROOM_ICONS]: noScreen,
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

/** Returns how to open a screen, or a route that contains screens. */
export const openingOf = (name: RouteName): Opening => openings[name] ?? {};

/** The names of all screens. */
export const everyScreen = (Object.keys(openings) as RouteName[]).filter((name) => openings[name]);
