import { Children, type ReactNode } from 'react';
import type { TextInputProps, TextProps } from 'react-native';
import { Animated as WebAnimated, Text as WebText, TextInput as WebTextInput } from 'react-native-web';
import { readFontScale, toUserSize } from './fontScale';

const appFont = { fontFamily: 'IBMPlexSans-Medium' };

/**
 * "E-Mail", "QR-Code" or "-untergang": at its hyphen, the end of a line would leave next to nothing of the word. A
 * long one, such as "TV-Hintergrundbeleuchtung", needs the break.
 */
const SHORT_BEFORE_HYPHEN = /((?<![\p{L}\d])\p{L}{0,2}-\p{L}{1,10}(?!\p{L}))/u;

/** The letters stay as they are, for whoever looks for them. */
const keepWhole = (child: ReactNode) =>
  typeof child === 'string' && SHORT_BEFORE_HYPHEN.test(child)
    ? child.split(SHORT_BEFORE_HYPHEN).map((part, index) =>
        index % 2 ? (
          <span key={index} style={{ whiteSpace: 'nowrap' }}>
            {part}
          </span>
        ) : (
          part
        ),
      )
    : child;

/**
 * A text that sets no style of its own takes the app's font and not the browser's. Where large texts
 * have less room in a line, they get more lines.
 */
export const Text = ({ numberOfLines, style = appFont, children, ...props }: TextProps) => (
  <WebText
    {...props}
    numberOfLines={numberOfLines && Math.ceil(numberOfLines * readFontScale())}
    style={toUserSize(style)}
  >
    {typeof children === 'string' ? keepWhole(children) : Children.map(children, keepWhole)}
  </WebText>
);

export const TextInput = (props: TextInputProps) => (
  <WebTextInput {...props} style={toUserSize(props.style)} />
);

export const Animated = { ...WebAnimated, Text: WebAnimated.createAnimatedComponent(Text) };
