/**
 * Every icon of the app by its name; others import from here. Only who looks icons up by a text takes
 * the file of that family, since the whole module as an object would load them all.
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
