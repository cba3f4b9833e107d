/*
 * Gives the switch its theme colours and a name for screen readers. The name comes from the
 * surrounding context, but an `accessibilityLabel` among the props replaces it, since those are
 * spread afterwards.
 */
import { useContext } from 'react';
import { type PressableProps, type StyleProp, View, type ViewStyle } from 'react-native';
import { ControlNameContext } from './controlName';
import { Switch } from './Switch';
import { defaultStyleSheetFactory, useTheme } from './theme/createThemedStyles';

interface ToggleProps extends Omit<PressableProps, 'onPress' | 'style' | 'children'> {
  value: boolean;
  onChange(value: boolean): void;
  style?: StyleProp<ViewStyle>;
}

export function Toggle({ value, onChange, style, ...rest }: ToggleProps) {
  const [, colors, theme] = useTheme(defaultStyleSheetFactory);
  const nameOfRow = useContext(ControlNameContext);
  // The knob has the same colour in both positions, so only its place and the bar's colour show
  // the state.
  const knob = theme.isDark ? colors.brightness : colors.card;
  return (
    <View style={style}>
      <Switch
        accessibilityLabel={nameOfRow}
        {...rest}
        value={value}
        onChange={onChange}
        backgroundActive={colors.primary}
        backgroundInactive={colors.sliderBackground.inactive}
        circleActiveColor={knob}
        circleInActiveColor={knob}
      />
    </View>
  );
}
