/*
 * Splits a string into plain and marked spans and renders them as one paragraph with nested,
 * highlighted texts. A marked span may react to a press, either by opening its own link or by
 * calling `onPress`. Failures to open a link end up in the log and don't reach the caller.
 */
import type { StyleProp, TextStyle } from 'react-native';
import { warnS } from '#/core/logging/log';
import { openAddress } from '#/platform/links';
import { Paragraph } from './Paragraph';
import { pressableText } from './pressableText';
import { parseSpans, type Span } from './spans';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';
import { ibmWeights } from './theme/typography';

interface SpanFormatterProps {
  data: string;
  splitter?: string;
  center?: boolean;
  wrapperStyle?: StyleProp<TextStyle>;
  spanStyle?: StyleProp<TextStyle>;
  /** Called when the user presses highlighted text that isn't a link. */
  onPress?(): void;
}

/** A paragraph that highlights text between markers, such as `*`. Highlighted text can be a link. */
export function SpanFormatter(props: SpanFormatterProps) {
  const { data, splitter = '*', center = false, wrapperStyle, spanStyle, onPress } = props;
  const [styles] = useTheme(sheet);
  // A link takes precedence over `onPress`. Without either, the result is undefined, and the span
  // is highlighted but neither underlined nor pressable.
  const getPressHandler = ({ link }: Span) => (link === undefined ? onPress : () => openLink(link));

  return (
    <Paragraph center={center} style={wrapperStyle} textBreakStrategy="highQuality">
      {parseSpans(data, splitter).map((span, index) => {
        // A plain string inherits the style of the surrounding paragraph, so it needs no element
        // of its own.
        if (!span.marked) return span.text;
        const press = getPressHandler(span);
        return (
          <Paragraph
            key={index}
            text={span.text}
            textBreakStrategy="balanced"
            style={[styles.span, spanStyle, press && styles.link]}
            {...(press && pressableText(press))}
          />
        );
      })}
    </Paragraph>
  );
}

/**
 * Press handlers don't wait for this promise, so a rejection has to be handled here or it would go
 * unhandled.
 */
const openLink = (address: string) =>
  openAddress(address).catch((error) => warnS('SpanFormatter', 'An address could not be opened', error));

const sheet = createThemedStyles(({ accent }) => ({
  span: { ...ibmWeights.bold, color: accent },
  link: { textDecorationLine: 'underline' },
}));
