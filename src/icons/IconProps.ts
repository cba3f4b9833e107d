import type { SvgProps } from 'react-native-svg';

/**
 * Colours come from the caller's theme and go to the drawing unchanged; a shape whose colour is
 * absent is not painted.
 */
export interface IconColors {
  /** Main shapes: their fill, or their stroke where the icon is drawn in outline. */
  iconColor?: string;
  /** A shape behind the main shapes: a disc, a button face. */
  backgroundColor?: string;
  accentColor?: string;
  textColor?: string;
  primaryColor?: string;
  /** Parts that match the card under the icon, so that they read as cut out. */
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

/** What every icon takes. Whatever an icon doesn't read reaches its canvas. */
export interface IconProps extends IconColors, SvgProps {
  /** Edge of the square canvas; only an absent size takes the icon's own, 0 stays 0. */
  size?: number;
}
