import WebInteractionManager from 'react-native-web/dist/modules/InteractionManager';
import { onBackKey } from './backKey';
import { showDialog } from './dialogs';

/**
 * Replaces `react-native` in the browser: its web build, with our own versions of the parts that silently do nothing in
 * that build.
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

/** Graphics libraries look for native modules. There are none in a browser. */
export const TurboModuleRegistry = {
  get: () => null,
  getEnforcing(name: string): never {
    throw new Error(`The native module "${name}" does not exist on this phone.`);
  },
};

/** `react-native-web` no longer exports this. The stack navigator still imports it, but works without it. */
export const InteractionManager = undefined;

/**
 * Prevents lists from waiting for the end of a swipe before they render further rows. If a view is rendered again under
 * the finger, that end is never registered, and all lists would stay incomplete.
 */
WebInteractionManager.createInteractionHandle = () => 0;
