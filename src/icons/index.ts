/**
 * All icons of the app. Other modules import icons from here. To look up an icon by a string, import the file with that
 * group of icons instead, because using this whole module as an object would load all of them.
 */

export * from './AirPuvraSceneIcon';
export * from './AirQualityShowOnSlider';
export * from './aquariumIcons';
export * from './assistantPictures';
export * from './Battery';
export * from './BulbIcon';
export * from './CircularProgress';
export * from './colorIcons';
export * from './compatibilityIcons';
export * from './deviceIcons';
export * from './ExternalLink';
export * from './emptyViews';
export * from './FishFeederIcon';
export * from './FoodAmountIcon';
export type { IconProps } from './IconProps';
export * from './interfaceIcons';
export * from './MenuIcon';
export * from './MusicSyncBack';
export * from './MusicSyncWaveIcon';
export * from './powerIcons';
export * from './purifierIcons';
export * from './RoomIcon';
export * from './roomIcons';
export * from './StopScenario';
export * from './sceneIcons';
export * from './scheduleIcons';
export * from './soundIcons';
export * from './TabIcon';
export * from './vacuumIcons';
export * from './weatherIcons';
export * from './wifiIcons';
