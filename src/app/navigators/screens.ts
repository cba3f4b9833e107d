import type { RouteName } from '#/core/navigation';
import type { LazyScreen } from './lazyScreen';

/**
 * The screens of the app, by navigator and in the order in which they are registered. A screen joins
 * with one line, which also keeps its code out of the app's start:
 *
 *   [ModalRoute.ADD_ROOM]: lazyScreen(() => import('#/screens/home/AddNewRoomScreen'), 'AddNewRoomScreen'),
 *
 * What is missing here cannot be reached, so nothing may lead to it.
 */
export type Screens = Partial<Record<RouteName, LazyScreen>>;

/** Slide in from the bottom, over the tabs. */
export const modalScreens: Screens = {};

/** Filters of the air purifier: from the right. */
export const filterScreens: Screens = {};

/** Scenarios of the air purifier: from the bottom. */
export const scenarioScreens: Screens = {};

/** Settings, profile and administration: from the right, over the tabs. */
export const settingsScreens: Screens = {};
