import { memo, type ReactNode, useState } from 'react';
import {
  type StyleProp,
  Text,
  type TextStyle,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import { readFontScale } from '#/platform/fontScale';
import { headlineSize } from './headlineSize';
import { Paragraph } from './Paragraph';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';
import { Fonts } from './theme/typography';
import { WeatherIcon } from './WeatherIcon';

export interface WeatherInfo {
  symbolCode?: string;
  /** In degrees Celsius. */
  airTemperature?: number;
}

/** What the screen's edges and the weather take of a headline's line; beside large texts the weather goes below. */
const MARGINS = 40;
const WEATHER = 90;

interface HeaderProps {
  overline?: string;
  headline?: string;
  /** A text, or an element that is drawn as it is. */
  paragraph?: ReactNode;
  center?: boolean;
  rightElement?: ReactNode;
  weatherInfo?: WeatherInfo;
  style?: StyleProp<ViewStyle>;
  overlineStyle?: StyleProp<TextStyle>;
  headlineStyle?: StyleProp<TextStyle>;
  paragraphStyle?: StyleProp<TextStyle>;
}

/** The heading of a screen. */
export const Header = memo(function Header(props: HeaderProps) {
  const { overline, headline, paragraph, center, rightElement } = props;
  const [styles] = useTheme(sheet);
  const centered = center && styles.center;
  const { width } = useWindowDimensions();
  const usualSize = Fonts.headline.fontSize ?? 30;
  const [besides, setBesides] = useState(0);
  const room = width - MARGINS - besides;
  const roomByWeather = readFontScale() < 1.5 ? room - WEATHER : room;
  const sizeIn = (space: number) => headlineSize(headline ?? '', space, usualSize);
  // Beside the mark of a cloud that is away, a narrow phone has no room for the weather.
  const weatherInfo = sizeIn(roomByWeather) < 0.7 * usualSize ? undefined : props.weatherInfo;
  const size = sizeIn((weatherInfo ? roomByWeather : room) / readFontScale());
  const fitting = size < usualSize && { fontSize: size, lineHeight: Math.round(size * 1.2) };

  const headlineBlock = (
    <View style={[weatherInfo && styles.withWeather, Boolean(rightElement) && styles.shrinking]}>
      {headline ? (
        <Text accessibilityRole="header" style={[styles.headline, fitting, props.headlineStyle, centered]}>
          {headline}
        </Text>
      ) : null}
      {weatherInfo && <Weather {...weatherInfo} />}
    </View>
  );

  return (
    <View style={[styles.header, props.style]}>
      {overline ? <Text style={[styles.overline, props.overlineStyle, centered]}>{overline}</Text> : null}
      {rightElement ? (
        <View style={styles.apart}>
          {headlineBlock}
          <View onLayout={({ nativeEvent }) => setBesides(nativeEvent.layout.width)} style={styles.besides}>
            {rightElement}
          </View>
        </View>
      ) : (
        headlineBlock
      )}
      {typeof paragraph === 'string' ? (
        <Paragraph text={paragraph} style={[styles.paragraph, props.paragraphStyle, centered]} />
      ) : (
        paragraph
      )}
    </View>
  );
});

function Weather({ symbolCode, airTemperature }: WeatherInfo) {
  const [styles, { size }] = useTheme(sheet);
  // On a short phone the symbol is higher than the headline, and reaches over the line's edges.
  const maxHeight = Number(Fonts.headline.lineHeight) * readFontScale() - size.s;
  return (
    <View style={[styles.weather, { maxHeight }]}>
      {symbolCode && WeatherIcon[symbolCode]}
      {airTemperature != null && <Text style={styles.temperature}>{`${Math.round(airTemperature)}°C`}</Text>}
    </View>
  );
}

const sheet = createThemedStyles(({ text, size }) => ({
  header: { marginTop: size.s, marginBottom: size.xl },
  overline: { ...Fonts.overline, color: text, marginTop: size.m },
  headline: { ...Fonts.headline, color: text, flexShrink: 1 },
  paragraph: { marginTop: 10 },
  center: { textAlign: 'center' },
  apart: { flexDirection: 'row', alignItems: 'flex-end', justifyContent: 'space-between' },
  besides: { paddingLeft: size.m },
  shrinking: { flexShrink: 1 },
  withWeather: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-end', gap: size.l },
  weather: { flexDirection: 'row', alignItems: 'center', gap: size.s, marginBottom: size.s },
  temperature: { ...Fonts.placeholder, color: text },
}));
