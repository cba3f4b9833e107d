import { Dimensions, StatusBar } from 'react-native';

const STANDARD_HEIGHT = 680;

interface Screen {
  width: number;
  height: number;
  statusBar: number;
}

const currentScreen = (): Screen => ({
  ...Dimensions.get('window'),
  statusBar: StatusBar.currentHeight ?? 0,
});

/** Follows the longer side of the screen, without the status bar when the phone is held upright. */
export function responsiveSize(size: number, { width, height, statusBar } = currentScreen()): number {
  const isUpright = width <= height;
  const free = Math.max(width, height) - (isUpright ? statusBar : 0);
  return Math.round((size * free) / STANDARD_HEIGHT);
}
