import Svg from 'react-native-svg';
import type { IconColors, IconProps } from '../IconProps';

/** Props that aren't passed on to the canvas. Animated components add `collapsable`. */
const OMITTED_PROPS: Record<keyof IconColors | 'collapsable', true> = {
  collapsable: true,
  iconColor: true,
  backgroundColor: true,
  accentColor: true,
  textColor: true,
  primaryColor: true,
  cardColor: true,
  selectedColor: true,
  disabledColor: true,
  iconFillColor: true,
  illustratorColor: true,
  errorColor: true,
  inactiveTabColor: true,
  iconLineColor: true,
  whiteColor: true,
};

/** By default, shapes aren't filled. */
export function Canvas(props: Omit<IconProps, 'size'>) {
  const canvas = Object.fromEntries(
    Object.entries(props).filter(([name]) => !Object.hasOwn(OMITTED_PROPS, name)),
  );
  return <Svg fill="none" {...canvas} />;
}
