import { Platform } from 'react-native';

/** Whether animations use the native driver. Browsers have none, and requesting it would log a warning. */
export const useNativeDriver = Platform.OS !== 'web';

export const PRESSED_OPACITY = 0.6;

/** How long a pressed icon takes to turn once, in milliseconds. */
export const EditEfectItemConstant = 755;
