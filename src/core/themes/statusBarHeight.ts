import { StatusBar } from 'react-native';

/** The height of the phone's status bar, or a common value if the phone reports none. */
export const STATUS_BAR_HEIGHT = StatusBar.currentHeight || 50;
