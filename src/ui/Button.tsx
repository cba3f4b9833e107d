/*
 * Draws a pressable button that can be filled, outlined, small, a chip in a group, or just a
 * picture. `Button` handles the press: it provides the spoken name and state, may vibrate, and
 * shrinks the content while it is held down. It hands its props on to `ButtonContent`, which picks
 * the styles from the theme and draws the inside. The styles are lists in which a later entry
 * overrides an earlier one, so the order of the entries decides which prop wins.
 */
import { type ReactNode, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import {
  ActivityIndicator,
  Animated,
  type GestureResponderEvent,
  Image,
  Pressable,
  type StyleProp,
  StyleSheet,
  Text,
  type TextStyle,
  Vibration,
  View,
  type ViewStyle,
} from 'react-native';
import { useFocusRing } from './focusRing';
import { useNativeDriver } from './motion';
import { busyProps, HitSlop } from './Touchable';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';
import { Fonts } from './theme/typography';
import { useFontScale } from './useFontScale';

export interface ButtonProps {
  /**
   * Also the spoken name, even if a picture or `children` are drawn instead. If it is missing or
   * empty, a general translated phrase is spoken.
   */
  text?: string;
  /** The address of a picture that replaces the text. Ignored if there are `children`. */
  icon?: string;
  onPress?(event: GestureResponderEvent): void;
  outline?: boolean;
  /** "new" makes the button a chip in a group. The selected chip has `isActive`. */
  size?: 's' | 'm' | 'new';
  disabled?: boolean;
  isActive?: boolean;
  /**
   * With `outline`, this colours only the border and the title. Otherwise, it fills the button. If
   * `green` is set too, green wins, because its styles come later.
   */
  red?: boolean;
  green?: boolean;
  textColor?: boolean;
  /** The style of the pressable area around the button. */
  style?: StyleProp<ViewStyle>;
  loading?: boolean;
  /** Whether a `disabled` button only looks disabled, and can still be pressed. */
  onlyDisabledStyling?: boolean;
  hapticFeedback?: boolean;
  /**
   * Ignored by a picture, and while the spinner replaces the text. Otherwise, the outline, size,
   * colour and disabled styles override it.
   */
  containerStyle?: StyleProp<ViewStyle>;
  titleStyle?: StyleProp<TextStyle>;
  children?: ReactNode;
}

export function Button(props: ButtonProps) {
  const { text, onPress, disabled, loading, onlyDisabledStyling, hapticFeedback, style } = props;
  const { t } = useTranslation();
  // Kept in a ref, so that a render during a press doesn't put the scale back to 1.
  const scale = useRef(new Animated.Value(1)).current;
  const springTo = (toValue: number) => Animated.spring(scale, { toValue, useNativeDriver }).start();
  const focusRing = useFocusRing();

  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={text || t('spoken:icon')}
      accessibilityState={{ disabled: Boolean(disabled) }}
      {...(props.size === 'new' && { 'aria-pressed': Boolean(props.isActive) })}
      disabled={Boolean(disabled && !onlyDisabledStyling)}
      onPress={onPress}
      {...(loading && busyProps)}
      onPressIn={() => {
        // Only the shrinking is skipped. `onPressOut` has no such check, so a button that starts
        // to load during a press can still spring back to 1.
        if (loading) return;
        // With `onlyDisabledStyling`, a disabled button still gets here. It shrinks, but doesn't
        // vibrate.
        if (hapticFeedback && !disabled) Vibration.vibrate();
        springTo(0.9);
      }}
      onPressOut={() => springTo(1)}
      style={[styles.area, focusRing, style]}
    >
      <Animated.View style={{ transform: [{ scale }] }}>
        <ButtonContent {...props} />
      </Animated.View>
    </Pressable>
  );
}

function ButtonContent(props: ButtonProps) {
  const {
    text,
    icon,
    outline,
    size = 'm',
    disabled,
    isActive,
    red,
    green,
    textColor,
    loading,
    children,
  } = props;
  // Both hooks have to stay above the early return for pictures, because React needs the same
  // hooks in each render, and `icon` can change.
  const [themed, colors] = useTheme(sheet);
  const { isOverSize } = useFontScale();

  if (icon && !children) {
    return (
      <View style={themed.iconBox}>
        <HitSlop by={10} />
        <Image source={{ uri: icon }} style={themed.icon} tintColor={colors.button.text} />
      </View>
    );
  }

  const sizeStyle = size === 's' ? themed.small : size === 'new' && themed.chip;
  const colorStyles = [
    red && (outline ? themed.redBorder : themed.redFill),
    green && (outline ? themed.greenBorder : themed.greenFill),
    textColor && themed.textBorder,
  ];
  const isIdleChip = size === 'new' && !isActive;

  // While the spinner replaces the text, a disabled button changes only its border and keeps its
  // fill. In the second list, `sizeStyle` comes after `overSize`, so an oversized small button has
  // a minimum height of 32, not 66, but keeps the vertical padding of 6. `idleChip` comes after
  // `disabled`, so an unselected chip keeps the card's colour and is faded instead.
  const container =
    loading && !children
      ? [themed.base, sizeStyle, outline && themed.outline, colorStyles, disabled && themed.disabledBorder]
      : [
          themed.base,
          props.containerStyle,
          isOverSize && !children && themed.overSize,
          outline && themed.outline,
          sizeStyle,
          colorStyles,
          disabled && themed.disabled,
          isIdleChip && themed.idleChip,
          isIdleChip && disabled && styles.disabledChip,
        ];

  // The last colour wins. For example, a disabled red outline button passes `outlineTitle` and
  // `redTitle`, but ends with `plainTitle`, because its container is filled with the disabled
  // colour.
  const title = [
    themed.title,
    size === 'new' && themed.chip,
    props.titleStyle,
    outline && themed.outlineTitle,
    size === 's' && themed.smallTitle,
    red && (outline ? themed.redTitle : themed.whiteTitle),
    green && (outline ? themed.greenTitle : themed.plainTitle),
    textColor && themed.textTitle,
    disabled && themed.plainTitle,
    isIdleChip && themed.textTitle,
    // The title is hidden but not removed, so that the button keeps its width while the spinner is shown.
    loading && styles.hidden,
  ];

  // Green is tested before red, so that the same colour wins as in the lists above if both are
  // set.
  const spinnerColor = () => {
    if (!outline) return colors.button.text;
    if (disabled) return colors.disabled;
    if (green) return colors.success;
    return red ? colors.danger : colors.button.outline;
  };

  return (
    <View style={container}>
      {size === 's' && <HitSlop by={8} />}
      {children ?? (
        <>
          <Text style={title}>{text}</Text>
          {loading && <ActivityIndicator style={StyleSheet.absoluteFill} color={spinnerColor()} />}
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  area: { alignSelf: 'center', maxWidth: '100%', borderRadius: 24 },
  hidden: { opacity: 0 },
  /** Disabled chips are translucent, because the colour of other disabled buttons would make them look selected. */
  disabledChip: { opacity: 0.4 },
});

/**
 * The border styles leave the background alone, so that an outline button stays transparent. The
 * fill styles replace both colours.
 */
const sheet = createThemedStyles(
  ({ primary, card, text, disabled, red, danger, green, success, white, button, size }) => ({
    base: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'center',
      gap: size.s,
      minHeight: 48,
      minWidth: 96,
      paddingHorizontal: size.l,
      paddingVertical: 0,
      borderWidth: 2,
      borderColor: primary,
      backgroundColor: primary,
      borderRadius: size.button.borderRadius,
    },
    overSize: { minHeight: 66, paddingVertical: 6 },
    outline: { borderWidth: 2, borderColor: button.outline, backgroundColor: 'transparent' },
    small: { minHeight: 32, minWidth: 96, paddingHorizontal: size.l },
    chip: { minWidth: 90, paddingHorizontal: 8 },
    disabled: { borderColor: disabled, backgroundColor: disabled },
    disabledBorder: { borderColor: disabled },
    idleChip: { borderColor: card, backgroundColor: card },
    redBorder: { borderColor: danger },
    greenBorder: { borderColor: success },
    textBorder: { borderColor: text },
    redFill: { borderColor: red, backgroundColor: red },
    greenFill: { borderColor: green, backgroundColor: green },
    title: { ...Fonts.button, lineHeight: 20, textAlign: 'center', color: button.text, flexShrink: 1 },
    smallTitle: Fonts.buttonSecondary,
    outlineTitle: { color: button.outline },
    plainTitle: { color: button.text },
    textTitle: { color: text },
    redTitle: { color: danger },
    greenTitle: { color: success },
    whiteTitle: { color: white },
    iconBox: {
      width: 28,
      height: 28,
      alignItems: 'center',
      justifyContent: 'center',
      borderWidth: 2,
      borderColor: primary,
      backgroundColor: primary,
      borderRadius: size.button.borderRadius,
    },
    icon: { width: 14, height: 14 },
  }),
);
