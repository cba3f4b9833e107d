import type { TextProps } from 'react-native';
import { Text as WebText } from 'react-native-web';

const appFont = { fontFamily: 'IBMPlexSans-Medium' };

/** A text that sets no style of its own takes the app's font and not the browser's. */
export const Text = (props: TextProps) => <WebText {...props} style={props.style ?? appFont} />;
