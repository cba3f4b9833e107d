import { Animated, type StyleProp, Text, type ViewStyle } from 'react-native';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ibmWeights } from '#/ui/theme/typography';

export const KNOB = 16;
const BUBBLE_WIDTH = 44;

interface SliderKnobProps {
  /** From 0 at the left end of the surrounding view to 1 at its right end. */
  position: Animated.Value;
  /** The value that is shown above the knob while the user is moving it. */
  text?: string;
  color: string;
  borderColor: string;
  style?: StyleProp<ViewStyle>;
}

export function SliderKnob({ position, text, color, borderColor, style }: SliderKnobProps) {
  const [styles, { bubble }] = useTheme(sheet);
  const isMoved = text !== undefined;
  const left = position.interpolate({ inputRange: [0, 1], outputRange: ['0%', '100%'] });
  /** Keeps the bubble inside the card if the slider extends to the card's edge. */
  const inward = position.interpolate({
    inputRange: [0.9, 1],
    outputRange: [0, -12],
    extrapolateLeft: 'clamp',
  });
  return (
    <>
      <Animated.View
        style={[
          styles.knob,
          { left, backgroundColor: color, borderColor },
          style,
          isMoved && { backgroundColor: bubble, borderColor: bubble },
        ]}
      />
      {isMoved && (
        <Animated.View style={[styles.bubble, { left, transform: [{ translateX: inward }] }]}>
          <Text style={styles.text}>{text}</Text>
        </Animated.View>
      )}
    </>
  );
}

const sheet = createThemedStyles(({ bubble, black }) => ({
  knob: {
    position: 'absolute',
    top: 7,
    width: KNOB,
    height: KNOB,
    marginLeft: -KNOB / 2,
    borderRadius: KNOB / 2,
    borderWidth: 1,
    boxShadow: '0 1px 3px rgba(0, 0, 0, 0.35)',
  },
  bubble: {
    position: 'absolute',
    bottom: 34,
    width: BUBBLE_WIDTH,
    marginLeft: -BUBBLE_WIDTH / 2,
    paddingVertical: 4,
    borderRadius: 8,
    alignItems: 'center',
    backgroundColor: bubble,
    boxShadow: '0 1px 4px rgba(0, 0, 0, 0.3)',
  },
  text: { ...ibmWeights.semibold, fontSize: 14, color: black },
}));
