import { Input, type InputProps } from '#/ui/Input';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';

/** A small field for a colour or one of its channels. */
export function ChannelInput(props: InputProps) {
  const [styles] = useTheme(sheet);
  return (
    <Input
      returnKeyType="done"
      autoCorrect={false}
      inputHeight={34}
      center
      selectTextOnFocus
      inputStyle={styles.text}
      {...props}
    />
  );
}

const sheet = createThemedStyles(() => ({ text: { ...Fonts.placeholder } }));
