import { Platform } from 'react-native';

/** A browser has no animation driver of its own; asking for one only fills the console. */
export const useNativeDriver = Platform.OS !== 'web';

/** How far a pressed row or icon fades. */
export const PRESSED_OPACITY = 0.6;

/** Milliseconds in which an icon that turns while it is pressed turns once. */
export const EditEfectItemConstant = 755;
