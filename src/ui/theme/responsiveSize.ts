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

/** Scales a size with the longer side of the screen. If the phone is upright, the status bar isn't counted. */
export function responsiveSize(size: number, { width, height, statusBar } = currentScreen()): number {
  const isUpright = width <= height;
  const usableLength = Math.max(width, height) - (isUpright ? statusBar : 0);
  return Math.round((size * usableLength) / STANDARD_HEIGHT);
}
