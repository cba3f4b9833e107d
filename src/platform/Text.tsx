import type { TextInputProps, TextProps } from 'react-native';
import { Animated as WebAnimated, Text as WebText, TextInput as WebTextInput } from 'react-native-web';
import { readFontScale, toUserSize } from './fontScale';

const appFont = { fontFamily: 'IBMPlexSans-Medium' };

/**
 * A text that sets no style of its own takes the app's font and not the browser's. Where large texts
 * have less room in a line, they get more lines.
 */
export const Text = ({ numberOfLines, style = appFont, ...props }: TextProps) => (
  <WebText
    {...props}
    numberOfLines={numberOfLines && Math.ceil(numberOfLines * readFontScale())}
    style={toUserSize(style)}
  />
);

export const TextInput = (props: TextInputProps) => (
  <WebTextInput {...props} style={toUserSize(props.style)} />
);

export const Animated = { ...WebAnimated, Text: WebAnimated.createAnimatedComponent(Text) };
