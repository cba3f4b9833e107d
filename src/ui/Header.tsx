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

/** The total width of the screen's margins, in points. */
const MARGINS_WIDTH = 40;
/** The width of the weather display and the gap before it, in points. */
const WEATHER_WIDTH = 90;

interface HeaderProps {
  overline?: string;
  headline?: string;
  /** A text, or an element that is rendered as it is. */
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
  const defaultSize = Fonts.headline.fontSize ?? 30;
  const [rightWidth, setRightWidth] = useState(0);
  const availableWidth = width - MARGINS_WIDTH - rightWidth;
  // With large texts, the weather moves below the headline.
  const widthNextToWeather = readFontScale() < 1.5 ? availableWidth - WEATHER_WIDTH : availableWidth;
  const getSizeFor = (space: number) => headlineSize(headline ?? '', space, defaultSize);
  // Hides the weather if the headline would become too small next to it.
  const weatherInfo = getSizeFor(widthNextToWeather) < 0.7 * defaultSize ? undefined : props.weatherInfo;
  const size = getSizeFor((weatherInfo ? widthNextToWeather : availableWidth) / readFontScale());
  const fittingSize = size < defaultSize && { fontSize: size, lineHeight: Math.round(size * 1.2) };

  const headlineBlock = (
    <View style={[weatherInfo && styles.withWeather, Boolean(rightElement) && styles.shrinking]}>
      {headline ? (
        <Text
          accessibilityRole="header"
          style={[styles.headline, fittingSize, props.headlineStyle, centered]}
        >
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
        <View style={styles.spaceBetween}>
          {headlineBlock}
          <View
            onLayout={({ nativeEvent }) => setRightWidth(nativeEvent.layout.width)}
            style={styles.rightElement}
          >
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
  // Without this limit, the weather would make the header taller on short phones, where headlines are small.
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
  spaceBetween: { flexDirection: 'row', alignItems: 'flex-end', justifyContent: 'space-between' },
  rightElement: { paddingLeft: size.m },
  shrinking: { flexShrink: 1 },
  withWeather: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-end', gap: size.l },
  weather: { flexDirection: 'row', alignItems: 'center', gap: size.s, marginBottom: size.s },
  temperature: { ...Fonts.placeholder, color: text },
}));
