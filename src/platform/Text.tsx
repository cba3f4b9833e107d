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
function keepWhole(words: string): ReactNode {
  const parts = words.split(SHORT_BEFORE_HYPHEN);
  if (parts.length === 1) return words;
  return parts.map((part, index) => (
    <span key={index} style={index % 2 ? { whiteSpace: 'nowrap' } : undefined}>
      {part}
    </span>
  ));
}

const isWords = (part: ReactNode) => typeof part === 'string' || typeof part === 'number';

/**
 * A browser that translates the page puts elements of its own in place of React's texts. React still changes and
 * removes a text that is alone in its element, and fails at one that has neighbours.
 */
function setApart(children: ReactNode): ReactNode {
  if (typeof children === 'string') return keepWhole(children);
  const parts = Children.toArray(children);
  if (parts.every(isWords)) return keepWhole(parts.join(''));
  return parts.map((part, index) => (isWords(part) ? <span key={index}>{keepWhole(`${part}`)}</span> : part));
}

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
    {setApart(children)}
  </WebText>
);

export const TextInput = (props: TextInputProps) => (
  <WebTextInput {...props} style={toUserSize(props.style)} />
);

export const Animated = { ...WebAnimated, Text: WebAnimated.createAnimatedComponent(Text) };
