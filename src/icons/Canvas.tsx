import Svg from 'react-native-svg';
import type { IconColors, IconProps } from './IconProps';

const COLORS: Record<keyof IconColors, true> = {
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

/** The canvas of an icon: unpainted, and deaf to colours that a drawing has no use for. */
export function Canvas(props: Omit<IconProps, 'size'>) {
  const canvas = Object.fromEntries(Object.entries(props).filter(([name]) => !Object.hasOwn(COLORS, name)));
  return <Svg fill="none" {...canvas} />;
}
