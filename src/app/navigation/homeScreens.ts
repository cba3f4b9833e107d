/*
 * Maps the route names of the first tab's inner screens to lazily loaded components. Each entry
 * pairs a function that imports a module with the name of one component in it, so several routes
 * can share a module: ROOM_SETTINGS and GROUP_SETTINGS both import PlaceSettings but name
 * different components. Every import() sits inside a function, so evaluating this map loads no
 * screen code; a static import would load it at once. Keys from two route objects share one flat
 * map, so their values must differ, as a later equal key would replace the earlier entry. The map
 * reaches `registerScreens` through `screens.ts`.
 */
import { DeviceSettingsRoute, RoomRoute } from '#/core/navigation/routes';
import { lazyScreen, type Screens } from '#/ui/navigation/lazyScreen';

/**
 * Shared by the details of a single device and those of a group. It must stay a function: a bare
 * import() here would start loading as soon as this map is imported. Calling it for both routes is
 * cheap, because a module is evaluated once and later imports get the same one.
 */
const detailScreens = () => import('./detailScreens');

/** Screens that slide in from the right inside the first tab, such as the details and settings of devices. */
export const homeScreens: Screens = {
  [RoomRoute.UPDATE_REMINDER]: lazyScreen(
    () => import('#/firmware/updates/UpdatesReminderScreen'),
    'UpdatesReminderScreen',
  ),
  [RoomRoute.DEVICE_DETAILS]: lazyScreen(detailScreens, 'DeviceDetailsScreen'),
  [RoomRoute.DEVICE_GROUP_DETAILS]: lazyScreen(detailScreens, 'DeviceGroupDetailsScreen'),
  [RoomRoute.ROOM_OVERVIEW]: lazyScreen(
    () => import('#/screens/detail/RoomsOverviewScreen'),
    'RoomsOverviewScreen',
  ),
  [DeviceSettingsRoute.AIR_PUVRA_FILTER_DETAIL]: lazyScreen(
    () => import('#/screens/appliances/filters/AirPuvraFilterDetailScreen'),
    'AirPuvraFilterDetailScreen',
  ),
  [DeviceSettingsRoute.LOYALTY_PROGRAM]: lazyScreen(
    () => import('#/screens/appliances/filters/LoyaltyProgramScreen'),
    'LoyaltyProgramScreen',
  ),
  [DeviceSettingsRoute.HISTORY]: lazyScreen(
    () => import('#/screens/appliances/vacuum/history/HistoryScreen'),
    'HistoryScreen',
  ),
  [DeviceSettingsRoute.NOTIFICATIONS]: lazyScreen(
    () => import('#/screens/appliances/vacuum/NotificationsScreen'),
    'NotificationsScreen',
  ),
  [DeviceSettingsRoute.MUSIC_SYNC_ADVANCE_SETTINGS]: lazyScreen(
    () => import('#/screens/musicSync/MusicSyncDeviceScreens'),
    'MusicSyncDeviceAdvanceSettings',
  ),
  [RoomRoute.INFORMATION]: lazyScreen(() => import('#/screens/debug/InformationScreen'), 'InformationScreen'),
  [DeviceSettingsRoute.LIGHT_SETTINGS]: lazyScreen(
    () => import('#/screens/deviceSettings/LightSettingsScreen'),
    'LightSettingsScreen',
  ),
  [DeviceSettingsRoute.VACUUM_SETTINGS]: lazyScreen(
    () => import('#/screens/appliances/vacuum/VacuumSettingsScreen'),
    'VacuumSettingsScreen',
  ),
  [DeviceSettingsRoute.AIR_PUVRA_SETTINGS]: lazyScreen(
    () => import('#/screens/appliances/airPuvra/AirPuvraSettingsScreen'),
    'AirPuvraSettingsScreen',
  ),
  [DeviceSettingsRoute.ROOM_SETTINGS]: lazyScreen(
    () => import('#/screens/deviceSettings/PlaceSettings'),
    'RoomSettingsScreen',
  ),
  [DeviceSettingsRoute.GROUP_SETTINGS]: lazyScreen(
    () => import('#/screens/deviceSettings/PlaceSettings'),
    'DeviceGroupSettingsScreen',
  ),
  [DeviceSettingsRoute.POWER_ON_BEHAVIOR]: lazyScreen(
    () => import('#/screens/deviceSettings/PowerOnBehaviorSelectionScreen'),
    'PowerOnBehaviorSelectionScreen',
  ),
  [DeviceSettingsRoute.LENGTH_DETECTION]: lazyScreen(
    () => import('#/screens/deviceSettings/LedBandixLengthDetectionScreen'),
    'LedBandixLengthDetectionScreen',
  ),
  [DeviceSettingsRoute.MAINTENANCE]: lazyScreen(
    () => import('#/screens/appliances/vacuum/CareAndMaintenanceScreen'),
    'CareAndMaintenanceScreen',
  ),
  [DeviceSettingsRoute.MAINTENANCE_DETAIL]: lazyScreen(
    () => import('#/screens/appliances/vacuum/MaintenanceDetailScreen'),
    'MaintenanceDetailScreen',
  ),
};
