import type { TextStyle } from 'react-native';
import '#/platform/pageStyles';
import { LightTheme } from '#/core/themes/navigationTheme';
import { responsiveSize } from './responsiveSize';

const weight = (name: string) =>
  ({ fontFamily: `IBMPlexSans-${name}`, backgroundColor: 'transparent' }) as const;

/** The weights of the app's font, each of which is a separate font family. */
export const ibmWeights = {
  light: weight('Light'),
  regular: weight('Regular'),
  medium: weight('Medium'),
  semibold: weight('SemiBold'),
  bold: weight('Bold'),
};

type Weight = keyof typeof ibmWeights;

const text = (
  fontSize: number,
  lineHeight: number,
  weightName: Weight,
  letterSpacing: number,
  other?: TextStyle,
): TextStyle => ({ ...ibmWeights[weightName], fontSize, lineHeight, letterSpacing, ...other });

const textSizes = {
  XXLarge: [64, 72, -0.4],
  XLarge: [48, 56, -0.2],
  Large: [32, 40, -0.2],
  Medium: [24, 32, -0.2],
  Normal: [16, 24, 0],
  Small: [12, 16, -0.1],
  Micro: [8, 12, 0],
  Paragraph: [10, 12, 0],
} as const;

type TextSize = keyof typeof textSizes;

const createTextStyles = <Family extends string>(family: Family, weightName: Weight) =>
  Object.fromEntries(
    Object.entries(textSizes).map(([name, [size, line, spacing]]) => [
      `${family}${name}`,
      text(size, line, weightName, spacing),
    ]),
  ) as Record<`${Family}${TextSize}`, TextStyle>;

/** The size of headlines depends on the size of the screen when the app starts. */
export const Fonts = {
  overline: text(16, 20, 'semibold', 0.4),
  headline: text(responsiveSize(30), responsiveSize(36), 'bold', -0.6),
  paragraph: text(16, 24, 'medium', -0.1),
  label: text(16, 24, 'semibold', -0.2),
  subLabel: text(11, 16, 'regular', -0.2),
  labelSecondary: text(11, 16, 'semibold', 0.4, { textTransform: 'uppercase' }),
  placeholder: text(12, 16, 'semibold', 0.4),
  button: text(16, 24, 'bold', 0),
  buttonSecondary: text(14, 16, 'bold', 0),
  ...createTextStyles('title', 'semibold'),
  ...createTextStyles('body', 'regular'),
  ...createTextStyles('extra', 'light'),
};

/** The sizes of the light theme. Components should use the sizes of the selected theme instead. */
export const spacing = LightTheme.size;
