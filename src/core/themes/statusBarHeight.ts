import { StatusBar } from 'react-native';

/** The fallback is a common height. */
export const STATUS_BAR_HEIGHT = StatusBar.currentHeight || 50;
