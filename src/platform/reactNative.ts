import SwipesUnderWay from 'react-native-web/dist/modules/InteractionManager';
import { onBackKey } from './backKey';
import { showDialog } from './dialogs';

/**
 * What `react-native` means in a browser: its web build, with this phone's own pieces where
 * that one does nothing in silence. A list takes pull-to-refresh as its `refreshControl`.
 */
export * from 'react-native-web';
export { ActivityIndicator } from './ActivityIndicator';
export { RefreshControl } from './RefreshControl';
export { Animated, Text, TextInput } from './Text';

export const Alert = { alert: showDialog };

export const BackHandler = {
  addEventListener: (_event: 'hardwareBackPress', handler: () => boolean) => ({ remove: onBackKey(handler) }),
  exitApp() {},
};

/** Drawing libraries ask for native modules; here none is ever found. */
export const TurboModuleRegistry = {
  get: () => null,
  getEnforcing(name: string): never {
    throw new Error(`The native module "${name}" does not exist on this phone.`);
  },
};

/** The toolkit has dropped it; the stack of screens asks for it and does without. */
export const InteractionManager = undefined;

/**
 * While somebody swipes, lists put off their further rows. A view that is drawn anew under the finger never notes
 * the end of the swipe, and all lists would end too early from then on. So none is noted.
 */
SwipesUnderWay.createInteractionHandle = () => 0;
