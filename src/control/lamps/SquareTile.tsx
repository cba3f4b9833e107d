import { type ReactNode, useId } from 'react';
import { useTranslation } from 'react-i18next';
import { Animated, Easing, useWindowDimensions, View } from 'react-native';
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg';
import type { RGBColor } from '#/core/colors/colors';
import { readFontScale } from '#/platform/fontScale';
import { getFittingFontSize } from '#/ui/headlineSize';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { getSquareSide } from '#/ui/tileSpacing';
import { useProgress } from '#/ui/useProgress';

/** The height of the band with the name, at the lower edge of tiles that aren't active. */
const BAND = 52;

export interface SquareTileLook {
  isActive?: boolean;
  /** Whether the tile is on a device's screen, which has less room for two tiles next to each other. */
  isDeviceDetails?: boolean;
}

interface SquareTileProps extends SquareTileLook {
  name: string;
  /** The colours of the gradient, from the upper left. A plain tile has only one. */
  colors: readonly string[];
  /** Whether the colours behind the name are dark when the tile is active. False without colours. */
  isDark: boolean;
  onPress(): void;
  /** Controls on top of the colours. */
  children?: ReactNode;
}

/** A tile for choosing colours. The colours of the active tile fill it completely. */
export function SquareTile(props: SquareTileProps) {
  const { name, colors, isDark, isActive = false, isDeviceDetails = false, onPress, children } = props;
  const { t } = useTranslation();
  const [styles, { text, card, brightness, size }] = useTheme(sheet);
  const side = getSquareSide(useWindowDimensions().width, isDeviceDetails);
  const progress = useProgress(isActive, 400, Easing.inOut(Easing.cubic));
  const between = <Value extends string | number>(inactive: Value, active: Value) =>
    progress.interpolate({ inputRange: [0, 1], outputRange: [inactive, active] as string[] });

  return (
    <View style={[styles.tile, { width: side }]}>
      <Touchable
        accessibilityLabel={name}
        accessibilityHint={t('spoken:activates', { name })}
        selected={isActive}
        onPress={onPress}
        style={[styles.square, { height: side }]}
      >
        <Animated.View style={[styles.fill, { height: between(side - BAND, side) }]}>
          <Fill colors={colors} side={side} />
        </Animated.View>
        <Animated.View
          style={{ height: between(BAND, 0), backgroundColor: isDeviceDetails ? brightness : card }}
        />
        <View style={styles.nameBox}>
          <Animated.Text
            // `Text` increases this number for larger texts, but there is only room for two lines.
            numberOfLines={Math.max(1, Math.floor(2 / readFontScale()))}
            style={[
              styles.name,
              fitIntoBand(name, side - 2 * size.m),
              { color: between(text, isDark ? '#FFFFFF' : '#000000') },
            ]}
          >
            {name}
          </Animated.Text>
        </View>
      </Touchable>
      {children}
    </View>
  );
}

/** Returns a font size at which the name fits on one line, but never less than the normal one, which fits on two. */
function fitIntoBand(name: string, width: number) {
  const { fontSize: usual = 16 } = Fonts.label;
  const scale = readFontScale();
  const fontSize = Math.max(getFittingFontSize(name, width / scale, usual), usual / scale);
  return { fontSize, lineHeight: fontSize * 1.5 };
}

function Fill({ colors, side }: { colors: readonly string[]; side: number }) {
  const id = useId();
  if (colors.length < 2) return <View style={{ height: side, backgroundColor: colors[0] }} />;
  return (
    <Svg width={side} height={side}>
      <Defs>
        <LinearGradient id={id} x1="0" y1="0" x2="1" y2="0.3">
          {colors.map((color, index) => (
            <Stop key={index} offset={index / (colors.length - 1)} stopColor={color} />
          ))}
        </LinearGradient>
      </Defs>
      <Rect width={side} height={side} fill={`url(#${id})`} />
    </Svg>
  );
}

/** Whether white text is easier to read on these colours than black text. */
export function isDarkFill(colors: readonly (RGBColor | undefined)[]): boolean {
  const channels = colors.flatMap((color) => (color ? [color.red, color.green, color.blue] : []));
  return channels.length > 0 && channels.reduce((sum, channel) => sum + channel, 0) / channels.length < 150;
}

const sheet = createThemedStyles(({ size }) => ({
  tile: { marginBottom: size.l },
  square: { borderRadius: size.l, overflow: 'hidden' },
  fill: { overflow: 'hidden' },
  nameBox: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: -2,
    height: 60,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: size.m,
  },
  name: { ...Fonts.label, textAlign: 'center' },
}));
