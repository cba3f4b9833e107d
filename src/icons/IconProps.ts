import type { SvgProps } from 'react-native-svg';

/** The colours of an icon, which callers take from their theme. Shapes aren't painted if their colour is missing. */
export interface IconColors {
  /** The colour of the main shapes: of the lines in outlined icons, and of the areas in filled icons. */
  iconColor?: string;
  /** The colour of a shape behind the main shapes, such as a disc or a button. */
  backgroundColor?: string;
  accentColor?: string;
  textColor?: string;
  primaryColor?: string;
  /** The colour of the card behind the icon, for parts that should look cut out. */
  cardColor?: string;
  selectedColor?: string;
  disabledColor?: string;
  iconFillColor?: string;
  illustratorColor?: string;
  errorColor?: string;
  inactiveTabColor?: string;
  iconLineColor?: string;
  whiteColor?: string;
}

/** The props of all icons. Those that an icon doesn't use are passed to its canvas. */
export interface IconProps extends IconColors, SvgProps {
  /** The side length of the square canvas, in points. By default, each icon has a size of its own. */
  size?: number;
}
