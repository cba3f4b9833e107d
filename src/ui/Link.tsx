import { useTranslation } from 'react-i18next';
import {
  type GestureResponderEvent,
  type StyleProp,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native';
import { Label } from './Label';
import { Touchable } from './Touchable';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

interface LinkProps {
  text: string;
  onPress?(event: GestureResponderEvent): void;
  disabled?: boolean;
  style?: StyleProp<TextStyle>;
  containerStyle?: StyleProp<ViewStyle>;
}

/** Underlined, because some themes have no separate colour for links. */
export function Link({ text, onPress, disabled, style, containerStyle }: LinkProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  return (
    <View style={[styles.place, containerStyle]}>
      <Touchable
        accessibilityLabel={text}
        accessibilityHint={t('spoken:leads_to', { name: text })}
        disabled={disabled}
        onPress={onPress}
        reach={10}
      >
        <Label text={text} style={[styles.link, disabled && styles.disabled, style]} />
      </Touchable>
    </View>
  );
}

const sheet = createThemedStyles(({ accent, card }) => ({
  place: { maxWidth: '100%' },
  link: { color: accent, textDecorationLine: 'underline', textAlign: 'center' },
  disabled: { color: card },
}));
