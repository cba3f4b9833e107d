import { TextInput, type TextInputProps } from 'react-native';
import { useFocusRing } from '#/ui/focusRing';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';

/** A small text field for a colour or one of its channels. */
export function ChannelInput({ style, ...field }: TextInputProps) {
  const [styles] = useTheme(sheet);
  const focusRing = useFocusRing();
  return (
    <TextInput
      returnKeyType="done"
      autoCorrect={false}
      selectTextOnFocus
      // Without this, the screen around the field would handle the press and close the keyboard.
      onStartShouldSetResponder={() => true}
      style={[styles.field, focusRing, style]}
      {...field}
    />
  );
}

const sheet = createThemedStyles(({ text, brightness, size }) => ({
  field: {
    ...Fonts.placeholder,
    height: 34,
    textAlign: 'center',
    fontVariant: ['tabular-nums'],
    color: text,
    backgroundColor: brightness,
    borderRadius: size.m,
  },
}));
