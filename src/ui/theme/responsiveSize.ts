import { Dimensions } from 'react-native';

const STANDARD_HEIGHT = 680;

/** Follows the longer side of the screen, without the status bar when the phone is held upright. */
export function responsiveSize(
  size: number,
  { width, height } = Dimensions.get('window'),
  statusBar = 0,
): number {
  const upright = width <= height;
  const free = Math.max(width, height) - (upright ? statusBar : 0);
  return Math.round((size * free) / STANDARD_HEIGHT);
}
