import { useContext } from 'react';
import { Animated, type StyleProp, Text, type TextStyle, View, type ViewStyle } from 'react-native';
import { DarkestBrightness } from '#/devices/defaults';
import { readFontScale } from '#/platform/fontScale';
import { ControlNameContext } from '#/ui/controlName';
import { RowFocusRing } from '#/ui/focusRing';
import { Gradient } from '#/ui/Gradient';
import { handlesSidewaysDrags } from '#/ui/gestures';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ibmWeights } from '#/ui/theme/typography';
import { SLIDER_HIT_SLOP, type SlidingProps, useSlider } from '#/ui/useSlider';
import { KNOB, SliderKnob } from './SliderKnob';

export const SLIDER_HEIGHT = 30;

const LABEL_LEFT = 14;
/** Wide enough for "100%" in the user's text size. */
const labelWidth = () => LABEL_LEFT + 42 * readFontScale();
const barLeft = () => labelWidth() + KNOB / 2;
/** Half the slider's height, so that the knob is in the centre of the fill's round end. */
const BAR_RIGHT = SLIDER_HEIGHT / 2;

export interface SliderColors {
  knob: string;
  knobBorder: string;
}

export interface SliderLook {
  /** Whether the slider fills the lower edge of a tile. The tile then clips the slider's corners. */
  isOnTileEdge?: boolean;
  gradientStart?: string;
  gradientEnd?: string;
  /** The colours of the knob while it isn't being moved. */
  sliderColors?: SliderColors;
  linearStyle?: StyleProp<ViewStyle>;
  knobStyle?: StyleProp<ViewStyle>;
  valueStyle?: StyleProp<TextStyle>;
  accessibilityLabel?: string;
}

export type SliderProps = SlidingProps & SliderLook;

const restingColors: SliderColors = { knob: '#00ff00', knobBorder: '#dddddd' };

/** A slider over the full width. It is filled up to the knob, and shows its value in percent. */
export function Slider({
  isOnTileEdge,
  gradientStart,
  gradientEnd,
  sliderColors = restingColors,
  linearStyle,
  knobStyle,
  valueStyle,
  accessibilityLabel,
  min = DarkestBrightness.percentage,
  max = 100,
  step = 1,
  ...rest
}: SliderProps) {
  const [styles, { brightness, brightnessOff }] = useTheme(sheet);
  const name = useContext(ControlNameContext);
  const sliding = useSlider({ ...rest, min, max, step }, barLeft());
  const { knob, isSliding, shown } = sliding;
  const start = gradientStart ?? brightness;
  const percent = shown === undefined ? undefined : `${Math.round(shown)}%`;
  const hasReachedEnd = shown !== undefined && shown >= max;

  return (
    <View
      {...sliding.areaProps}
      accessibilityLabel={accessibilityLabel ?? name}
      accessibilityValue={{ ...sliding.areaProps.accessibilityValue, text: percent }}
      style={[styles.area, isOnTileEdge ? styles.edge : styles.round, handlesSidewaysDrags]}
    >
      <View style={styles.reach} />
      <View style={[styles.track, !isOnTileEdge && styles.round]}>
        <View style={styles.bar}>
          <Animated.View
            style={[
              styles.fill,
              isOnTileEdge && hasReachedEnd && styles.fullFill,
              { backgroundColor: start },
              { right: knob.interpolate({ inputRange: [0, 1], outputRange: ['100%', '0%'] }) },
              linearStyle,
            ]}
          >
            <Gradient start={start} end={gradientEnd ?? brightnessOff} />
          </Animated.View>
        </View>
      </View>
      {!isSliding && percent && <Text style={[styles.value, valueStyle]}>{percent}</Text>}
      <View style={[styles.bar, styles.untouchable]} onLayout={sliding.measureBar}>
        <SliderKnob
          position={knob}
          text={isSliding ? String(shown) : undefined}
          color={sliderColors.knob}
          borderColor={sliderColors.knobBorder}
          style={knobStyle}
        />
      </View>
      <RowFocusRing />
    </View>
  );
}

const sheet = createThemedStyles(({ size, brightness, text }) => ({
  area: { alignSelf: 'stretch', height: SLIDER_HEIGHT, justifyContent: 'center' },
  round: { borderRadius: size.borderRadius },
  /** The same corners as the tile's, for the focus ring. */
  edge: { borderBottomLeftRadius: size.borderRadius, borderBottomRightRadius: size.borderRadius },
  reach: SLIDER_HIT_SLOP,
  track: {
    position: 'absolute',
    inset: 0,
    overflow: 'hidden',
    backgroundColor: brightness,
    pointerEvents: 'none',
  },
  bar: { position: 'absolute', top: 0, bottom: 0, left: barLeft(), right: BAR_RIGHT },
  untouchable: { pointerEvents: 'none' },
  fill: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    left: -barLeft(),
    marginRight: -BAR_RIGHT,
    overflow: 'hidden',
    borderTopRightRadius: size.borderRadius,
    borderBottomRightRadius: size.borderRadius,
  },
  fullFill: { borderTopRightRadius: 0, borderBottomRightRadius: 0 },
  value: {
    ...ibmWeights.medium,
    width: labelWidth(),
    paddingLeft: LABEL_LEFT,
    fontSize: 13,
    lineHeight: 15,
    color: text,
    pointerEvents: 'none',
  },
}));
