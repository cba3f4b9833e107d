import { StatusBar } from 'react-native';

/** Room that the phone's status bar takes; phones that name no height get a common one. */
export const STATUS_BAR_HEIGHT = StatusBar.currentHeight || 50;
