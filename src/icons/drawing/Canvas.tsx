import Svg from 'react-native-svg';
import type { IconColors, IconProps } from '../IconProps';

/** A canvas has no use for these; `collapsable` is what animated components add to their properties. */
const UNKNOWN: Record<keyof IconColors | 'collapsable', true> = {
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

/** The canvas of an icon, unpainted unless the caller says otherwise. */
export function Canvas(props: Omit<IconProps, 'size'>) {
  const canvas = Object.fromEntries(Object.entries(props).filter(([name]) => !Object.hasOwn(UNKNOWN, name)));
  return <Svg fill="none" {...canvas} />;
}
