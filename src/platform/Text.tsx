import { Children, type ReactNode } from 'react';
import type { TextInputProps, TextProps } from 'react-native';
import { Animated as WebAnimated, Text as WebText, TextInput as WebTextInput } from 'react-native-web';
import { readFontScale, toUserSize } from './fontScale';

const appFont = { fontFamily: 'IBMPlexSans-Medium' };

/**
 * Matches short words with a hyphen, such as "E-Mail", "QR-Code" or "-untergang". A line break at that hyphen would
 * leave hardly anything of the word on the first line. Long words, such as "TV-Hintergrundbeleuchtung", need the break.
 */
const SHORT_BEFORE_HYPHEN = /((?<![\p{L}\d])\p{L}{0,2}-\p{L}{1,10}(?!\p{L}))/u;

/** Prevents line breaks at the hyphens of short words. Keeps all characters, so that searching the page still works. */
function preventWordBreaks(words: string): ReactNode {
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
 * Gives each text an element of its own. A browser that translates the page replaces React's text nodes. React can
 * still update a text that is alone in its element, but fails if the text has siblings.
 */
function wrapTexts(children: ReactNode): ReactNode {
  if (typeof children === 'string') return preventWordBreaks(children);
  const parts = Children.toArray(children);
  if (parts.every(isWords)) return preventWordBreaks(parts.join(''));
  return parts.map((part, index) =>
    isWords(part) ? <span key={index}>{preventWordBreaks(`${part}`)}</span> : part,
  );
}

/**
 * A text without a style uses the app's font instead of the browser's. If the user has chosen larger texts, less fits
 * into a line, so `numberOfLines` grows as well.
 */
export const Text = ({ numberOfLines, style = appFont, children, ...props }: TextProps) => (
  <WebText
    {...props}
    numberOfLines={numberOfLines && Math.ceil(numberOfLines * readFontScale())}
    style={toUserSize(style)}
  >
    {wrapTexts(children)}
  </WebText>
);

export const TextInput = (props: TextInputProps) => (
  <WebTextInput {...props} style={toUserSize(props.style)} />
);

export const Animated = { ...WebAnimated, Text: WebAnimated.createAnimatedComponent(Text) };
