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
import { atWork, TouchReach } from './Touchable';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';
import { Fonts } from './theme/typography';
import { useFontScale } from './useFontScale';

export interface ButtonProps {
  text?: string;
  /** Address of a picture that is drawn in place of everything else. */
  icon?: string;
  onPress?(event: GestureResponderEvent): void;
  outline?: boolean;
  /** "new" is a chip of a choice, of which one `isActive`. */
  size?: 's' | 'm' | 'new';
  disabled?: boolean;
  isActive?: boolean;
  red?: boolean;
  green?: boolean;
  textColor?: boolean;
  /** Of the pressable area around the button. */
  style?: StyleProp<ViewStyle>;
  loading?: boolean;
  /** With `disabled`: looks disabled but still takes presses. */
  onlyDisabledStyling?: boolean;
  hapticFeedback?: boolean;
  containerStyle?: StyleProp<ViewStyle>;
  titleStyle?: StyleProp<TextStyle>;
  children?: ReactNode;
}

export function Button(props: ButtonProps) {
  const { text, onPress, disabled, loading, onlyDisabledStyling, hapticFeedback, style } = props;
  const { t } = useTranslation();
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
      {...(loading && atWork)}
      onPressIn={() => {
        if (loading) return;
        if (hapticFeedback && !disabled) Vibration.vibrate();
        springTo(0.9);
      }}
      onPressOut={() => springTo(1)}
      style={[styles.area, focusRing, style]}
    >
      <Animated.View style={{ transform: [{ scale }] }}>
        <ButtonFace {...props} />
      </Animated.View>
    </Pressable>
  );
}

function ButtonFace(props: ButtonProps) {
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
  const [look, colors] = useTheme(sheet);
  const { isOverSize } = useFontScale();

  if (icon && !children) {
    return (
      <View style={look.iconBox}>
        <TouchReach by={10} />
        <Image source={{ uri: icon }} style={look.icon} tintColor={colors.button.text} />
      </View>
    );
  }

  const sizeLook = size === 's' ? look.small : size === 'new' && look.chip;
  const colored = [
    red && (outline ? look.redBorder : look.redFill),
    green && (outline ? look.greenBorder : look.greenFill),
    textColor && look.textBorder,
  ];
  const isIdleChip = size === 'new' && !isActive;

  const container =
    loading && !children
      ? [look.base, sizeLook, outline && look.outline, colored, disabled && look.disabledBorder]
      : [
          look.base,
          props.containerStyle,
          isOverSize && !children && look.overSize,
          outline && look.outline,
          sizeLook,
          colored,
          disabled && look.disabled,
          isIdleChip && look.idleChip,
          isIdleChip && disabled && styles.closed,
        ];

  const title = [
    look.title,
    size === 'new' && look.chip,
    props.titleStyle,
    outline && look.outlineTitle,
    size === 's' && look.smallTitle,
    red && (outline ? look.redTitle : look.whiteTitle),
    green && (outline ? look.greenTitle : look.plainTitle),
    textColor && look.textTitle,
    disabled && look.plainTitle,
    isIdleChip && look.textTitle,
    // The title keeps its room under the spinner, so the button doesn't change its width.
    loading && styles.hidden,
  ];

  const spinnerColor = () => {
    if (!outline) return colors.button.text;
    if (disabled) return colors.disabled;
    if (green) return colors.success;
    return red ? colors.danger : colors.button.outline;
  };

  return (
    <View style={container}>
      {size === 's' && <TouchReach by={8} />}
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
  /** The colour of other disabled buttons would make a chip look chosen. */
  closed: { opacity: 0.4 },
});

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
