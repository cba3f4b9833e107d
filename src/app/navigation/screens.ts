/*
 * Builds the maps from route names to screens, one for each way of opening, and registers their
 * names at the end. `readyScreen` takes a component that is already imported, which is why the
 * first tab's navigator is a static import; `lazyScreen` takes a function that imports a module
 * and the name of a component in it. The maps are plain objects, so other code can test a route
 * with `in`, as `findLinkedScreen` does with the modals and settings. Screens for voice shortcuts
 * are spread in only if the phone has that service, which is decided once, when this module is
 * evaluated.
 */
import { AdminRoute, ModalRoute, ProfileRoute, Route, SettingRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { voiceShortcuts } from '#/platform/voiceShortcuts';
import { lazyScreen, readyScreen, type Screens } from '#/ui/navigation/lazyScreen';
import { DevicesGroupsRoomsNavigator } from './DevicesGroupsRoomsNavigator';
import { homeScreens } from './homeScreens';

/**
 * The app's screens, grouped by how they open. A new screen needs one line here. Use `lazyScreen`, so that its code is
 * loaded only when the screen opens. A screen that is missing here can't be opened: check `hasScreen` before linking to
 * it.
 */

/** The navigator of each bottom tab. */
export const tabScreens: Screens = {
  [Route.DEVICES_GROUPS_ROOMS]: readyScreen(DevicesGroupsRoomsNavigator),
  [Route.AUTOMATIONS_ROUTINES_TIMERS]: lazyScreen(
    () => import('#/screens/schedules/AutomationRoutineTimerNavigator'),
    'AutomationRoutineTimerNavigator',
  ),
  [Route.EXPLORE]: lazyScreen(() => import('#/account/explore/ExploreNavigator'), 'ExploreNavigator'),
  [Route.SETTING]: lazyScreen(() => import('#/account/settings/SettingNavigator'), 'SettingNavigator'),
};

/**
 * Both screens about the factory reset come from this module, so they share one loader, and the
 * name given to `lazyScreen` tells them apart. Unlike the functions written inline below, the
 * constant is read while `modalScreens` is being built. It must therefore stand above that map:
 * further down, reading it would throw a ReferenceError as soon as this module is imported. The
 * import itself still waits until the function is called.
 */
const helpCenter = () => import('#/screens/onboarding/HelpCenterScreens');
/**
 * Serves four routes: colour, colour temperature, scene and scenario. Loading one of them brings
 * the code of the other three along, and later calls get the same module without evaluating it
 * again. SELECT_SCENE_ICON sounds related but has a module of its own, so it doesn't use this
 * loader. Like `helpCenter`, the constant has to be defined before `modalScreens`.
 */
const selectTiles = () => import('#/screens/selection/SelectTileScreens');

/** Screens for spoken shortcuts, if the phone has a service for them. */
const shortcutScreens: Screens = voiceShortcuts
  ? {
      [SettingRoute.SIRI_SHORTCUTS]: lazyScreen(
        () => import('#/assistants/shortcuts/SiriShortcutsScreen'),
        'SiriShortcutsScreen',
      ),
      [SettingRoute.ADD_SIRI_SHORTCUT]: lazyScreen(
        () => import('#/assistants/shortcuts/AddSiriShortcutScreen'),
        'AddSiriShortcutScreen',
      ),
    }
  : {};
/**
 * Kept apart from `shortcutScreens` because the choice of devices opens as a modal, while the
 * other two shortcut screens belong to the settings. Both constants depend on the same condition,
 * so a phone gets either all three screens or none. Without the service, the object is empty and
 * spreading it adds no key: SIRI_SELECT_DEVICES `in modalScreens` is then false, rather than true
 * with an undefined screen. Code that leads to one of these routes has to allow for its absence.
 */
const shortcutModals: Screens = voiceShortcuts
  ? {
      [ModalRoute.SIRI_SELECT_DEVICES]: lazyScreen(
        () => import('#/assistants/shortcuts/SiriSelectDevicesScreen'),
        'SiriSelectDevicesScreen',
      ),
    }
  : {};

/** Screens that slide in from the bottom, over the tabs. */
export const modalScreens: Screens = {
  ...shortcutModals,
  [ModalRoute.ONBOARDING]: lazyScreen(
    () => import('#/screens/onboarding/OnboardingScreen'),
    'OnboardingScreen',
  ),
  [ModalRoute.FACTORY_RESET_INFO]: lazyScreen(helpCenter, 'FactoryResetInfoScreen'),
  [ModalRoute.FACTORY_RESET_INFO_DETAIL]: lazyScreen(helpCenter, 'FactoryResetInfoDeviceDetailScreen'),
  [ModalRoute.ERROR]: lazyScreen(
    () => import('#/screens/appliances/vacuum/DeviceErrorModal'),
    'DeviceErrorModal',
  ),
  [ModalRoute.WARNING]: lazyScreen(
    () => import('#/screens/appliances/vacuum/DeviceWarningModal'),
    'DeviceWarningModal',
  ),
  [ModalRoute.TERMS_OF_USE]: lazyScreen(() => import('#/account/legal/LegalModal'), 'TermsOfUseModal'),
  [ModalRoute.PRIVACY_POLICY]: lazyScreen(() => import('#/account/legal/LegalModal'), 'PrivacyPolicyModal'),
  [ModalRoute.ADD_EFFECT]: lazyScreen(
    () => import('#/effects/editor/AddNewEffectScreen'),
    'AddNewEffectScreen',
  ),
  [ModalRoute.ADD_AIR_PUVRA_SCENE]: lazyScreen(
    () => import('#/effects/scenarioEditor/AddNewAirPuvraSceneScreen'),
    'AddNewAirPuvraSceneScreen',
  ),
  [ModalRoute.EDIT_AIR_PUVRA_SCENE]: lazyScreen(
    () => import('#/effects/scenarioEditor/EditAirPuvraSceneScreen'),
    'EditAirPuvraSceneScreen',
  ),
  [ModalRoute.EDIT_EFFECT]: lazyScreen(() => import('#/effects/editor/EditEffectScreen'), 'EditEffectScreen'),
  [ModalRoute.IMPORT_EFFECT]: lazyScreen(
    () => import('#/screens/selection/ImportEffectScreen'),
    'ImportEffectScreen',
  ),
  [ModalRoute.SELECT_SOUNDS]: lazyScreen(
    () => import('#/account/natureSounds/SelectSoundScreen'),
    'SelectSoundScreen',
  ),
  [ModalRoute.ADD_ROUTINE]: lazyScreen(
    () => import('#/schedules/routines/AddNewRoutineScreen'),
    'AddNewRoutineScreen',
  ),
  [ModalRoute.EDIT_ROUTINES]: lazyScreen(
    () => import('#/schedules/routines/EditRoutinesScreen'),
    'EditRoutinesScreen',
  ),
  [ModalRoute.ADD_TIMER]: lazyScreen(
    () => import('#/schedules/timers/AddNewTimerScreen'),
    'AddNewTimerScreen',
  ),
  [ModalRoute.EDIT_TIMER]: lazyScreen(() => import('#/schedules/timers/EditTimerScreen'), 'EditTimerScreen'),
  [ModalRoute.EDIT_TASK]: lazyScreen(() => import('#/schedules/EditTaskScreen'), 'EditTaskScreen'),
  [ModalRoute.ADD_AUTOMATION]: lazyScreen(
    () => import('#/schedules/automations/AddNewAutomationScreen'),
    'AddNewAutomationScreen',
  ),
  [ModalRoute.EDIT_AUTOMATION]: lazyScreen(
    () => import('#/schedules/automations/EditAutomationScreen'),
    'EditAutomationScreen',
  ),
  [ModalRoute.EDIT_TRIGGER]: lazyScreen(
    () => import('#/schedules/automations/EditTriggerScreen'),
    'EditTriggerScreen',
  ),
  [ModalRoute.EDIT_ACTION]: lazyScreen(
    () => import('#/schedules/automations/EditActionScreen'),
    'EditActionScreen',
  ),
  [ModalRoute.EDIT_CONDITION]: lazyScreen(
    () => import('#/schedules/automations/EditConditionScreen'),
    'EditConditionScreen',
  ),
  [ModalRoute.SELECT_DEVICES]: lazyScreen(
    () => import('#/screens/selection/SelectDevicesScreen'),
    'SelectDevicesScreen',
  ),
  [ModalRoute.SELECT_COLOR]: lazyScreen(selectTiles, 'SelectColorScreen'),
  [ModalRoute.SELECT_COLOR_TEMPERATURE]: lazyScreen(selectTiles, 'SelectColorTemperatureScreen'),
  [ModalRoute.SELECT_SCENE]: lazyScreen(selectTiles, 'SelectSceneScreen'),
  [ModalRoute.SELECT_SCENARIO]: lazyScreen(selectTiles, 'SelectScenarioScreen'),
  [ModalRoute.SELECT_SCENE_ICON]: lazyScreen(
    () => import('#/screens/selection/SelectSceneIconScreen'),
    'SelectSceneIconScreen',
  ),
  [ModalRoute.WELCOME_MUSIC_SYNC]: lazyScreen(
    () => import('#/screens/musicSync/MusicSyncWelcomeScreen'),
    'MusicSyncWelcomeScreen',
  ),
  [ModalRoute.MUSIC_SYNC]: lazyScreen(() => import('#/screens/musicSync/MusicSyncScreen'), 'MusicSyncScreen'),
  [ModalRoute.MUSIC_SYNC_APP_ADVANCED_SETTINGS]: lazyScreen(
    () => import('#/screens/musicSync/MusicSyncAppDeviceAdvanceSettings'),
    'MusicSyncAppDeviceAdvanceSettings',
  ),
  [ModalRoute.MUSIC_SYNC_DEVICE_ADVANCED_SETTINGS_SHORTCUT]: lazyScreen(
    () => import('#/screens/musicSync/MusicSyncDeviceScreens'),
    'MusicSyncDeviceAdvanceSettingsShortcutScreen',
  ),
  [ModalRoute.LIST]: lazyScreen(() => import('#/screens/ListScreen'), 'ListScreen'),
  [ModalRoute.ADD_ROOM]: lazyScreen(
    () => import('#/screens/home/rooms/AddNewRoomScreen'),
    'AddNewRoomScreen',
  ),
  [ModalRoute.ROOM_EDIT]: lazyScreen(() => import('#/screens/home/rooms/RoomsEditScreen'), 'RoomsEditScreen'),
  [ModalRoute.ROOM_SELECT_ICON]: lazyScreen(
    () => import('#/screens/home/rooms/RoomIconScreen'),
    'RoomIconScreen',
  ),
  [ModalRoute.ADD_DEVICE_GROUP]: lazyScreen(
    () => import('#/screens/home/groups/AddNewDeviceGroupScreen'),
    'AddNewDeviceGroupScreen',
  ),
  [ModalRoute.EDIT_DEVICE_GROUP]: lazyScreen(
    () => import('#/screens/home/groups/EditDeviceGroupScreen'),
    'EditDeviceGroupScreen',
  ),
};

/**
 * Loads the module that four of the five filter screens share; the one for a completed change has
 * its own. These routes are members of `ModalRoute`, yet they stand in `filterScreens` and not in
 * `modalScreens`, because the map decides how a screen slides in, not the object that its name
 * comes from. Code that looks only into `modalScreens`, such as `findLinkedScreen`, therefore
 * doesn't find them.
 */
const filterModals = () => import('#/screens/appliances/filters/FilterChangeModals');

/** The screens for the air purifier's filters. They slide in from the right, over the tabs. */
export const filterScreens: Screens = {
  [ModalRoute.SCAN_NEW_FILTER]: lazyScreen(filterModals, 'ScanNewFilterScreen'),
  [ModalRoute.SCAN_NOW]: lazyScreen(filterModals, 'ScanNowScreen'),
  [ModalRoute.FILTER_FOUND]: lazyScreen(filterModals, 'FilterFoundScreen'),
  [ModalRoute.FILTER_NOT_FOUND]: lazyScreen(filterModals, 'FilterNotFoundScreen'),
  [ModalRoute.FILTER_CHANGE_COMPLETED]: lazyScreen(
    () => import('#/screens/appliances/filters/FilterChangeCompletedScreen'),
    'FilterChangeCompletedScreen',
  ),
};

/** The screens for settings, profile and administration. They slide in from the right, over the tabs. */
export const settingsScreens: Screens = {
  ...shortcutScreens,
  [ProfileRoute.PROFIL]: lazyScreen(() => import('#/account/profile/ProfileScreen'), 'ProfileScreen'),
  [ProfileRoute.EDIT]: lazyScreen(() => import('#/account/profile/EditProfileScreen'), 'EditProfileScreen'),
  [ProfileRoute.CHANGE_PASSWORD]: lazyScreen(
    () => import('#/account/profile/ChangePasswordScreen'),
    'ChangePasswordScreen',
  ),
  [ProfileRoute.FORGOT_PASSWORD]: lazyScreen(
    () => import('#/account/profile/ForgotPasswordScreen'),
    'ForgotPasswordScreen',
  ),
  [SettingRoute.DARK_MODE]: lazyScreen(() => import('#/account/settings/DarkModeScreen'), 'DarkModeScreen'),
  [SettingRoute.UPDATES]: lazyScreen(() => import('#/account/settings/UpdatesScreen'), 'UpdatesScreen'),
  [SettingRoute.ALEXA]: lazyScreen(() => import('#/assistants/alexa/AlexaScreen'), 'AlexaScreen'),
  [SettingRoute.GOOGLE_ASSISTANT]: lazyScreen(
    () => import('#/assistants/GoogleAssistantScreen'),
    'GoogleAssistantScreen',
  ),
  [SettingRoute.ABOUT]: lazyScreen(() => import('#/account/settings/AboutScreen'), 'AboutScreen'),
  [SettingRoute.LANGUAGE]: lazyScreen(() => import('#/account/settings/LanguageScreen'), 'LanguageScreen'),
  [AdminRoute.ADMIN]: lazyScreen(() => import('#/account/admin/AdminScreen'), 'AdminScreen'),
  [AdminRoute.UPDATES]: lazyScreen(() => import('#/account/admin/AdminUpdatesScreen'), 'AdminUpdatesScreen'),
  [AdminRoute.VIRTUAL_DEVICE]: lazyScreen(
    () => import('#/account/admin/VirtualDeviceScreen'),
    'VirtualDeviceScreen',
  ),
  [AdminRoute.LOG]: lazyScreen(() => import('#/account/admin/LogScreen'), 'LogScreen'),
  [AdminRoute.LOCAL_API_CONFIG]: lazyScreen(
    () => import('#/account/admin/LocalAPIConfigScreen'),
    'LocalAPIConfigScreen',
  ),
  [SettingRoute.LIST]: lazyScreen(() => import('#/screens/ListScreen'), 'ListScreen'),
};

// Runs once, as a side effect of importing this module, and has to stay below the maps, since a
// `const` can't be read before its definition has run. A new line in one of these four maps is
// included without further work, but a new map must be added to this call. `homeScreens` is
// defined in its own file and registered only here, so importing that file alone registers
// nothing. `tabScreens` isn't passed, so the names of the tabs themselves don't get registered by
// this call.
registerScreens(homeScreens, modalScreens, filterScreens, settingsScreens);
