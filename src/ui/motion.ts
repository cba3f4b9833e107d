import { Platform } from 'react-native';

/** Browsers have no native animation driver, and log a warning if one is requested. */
export const useNativeDriver = Platform.OS !== 'web';

/** The opacity of a pressed row or icon. */
export const PRESSED_OPACITY = 0.6;

/** How long a full turn takes for icons that turn while they are pressed, in milliseconds. */
export const EditEfectItemConstant = 755;
