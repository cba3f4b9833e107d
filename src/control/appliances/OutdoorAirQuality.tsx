/*
 * Shows the outdoor air quality index with a bar, a sentence about it and, once unfolded, the
 * pollutants. The weather answer comes from the Redux store, readOutdoorAir turns it into usable
 * values, and the city, the index, the bar and the pollutants are all drawn from that result.
 * Missing values become a dash or an empty text, so the card can be shown before there is an
 * answer.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useWindowDimensions, View } from 'react-native';
import { useSelector } from 'react-redux';
import { getWeatherConditions } from '#/core/appSlice';
import { AirQualityShowOnSlider, CollapseIcon, ExpandIcon, OutdoorAirQualityIcon } from '#/icons';
import { FoldingContent, useFolding } from '#/ui/FoldingContent';
import { Label } from '#/ui/Label';
import { SpanFormatter } from '#/ui/SpanFormatter';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { getAirQualityBand, type OutdoorAir, pollutants, readOutdoorAir } from './outdoorAir';

/** The total width of the screen's and the card's margins on both sides of the bar. */
const BAR_SPACING = 72;
const UNKNOWN = '–';

/** The air quality at the phone's position. Pressing the card shows the pollutants. */
export function OutdoorAirQuality() {
  const { t } = useTranslation();
  const [styles, { text }] = useTheme(sheet);
  // The bar takes its width as a number, so it is worked out from the window: 390 wide gives 390 -
  // 72 = 318.
  const { width } = useWindowDimensions();
  const { isOpen, progress, toggle } = useFolding(300);
  const answer = useSelector(getWeatherConditions)?.airQuality;
  // Read again only when the store holds another answer, not on each render, such as when the card
  // folds.
  const air = useMemo(() => readOutdoorAir(answer), [answer]);

  const { aqi } = air;
  const city = air.region[0]?.city ?? '';
  // Without a city, this stays empty and no text is looked up. The definition is left blank here
  // because the verdict appends it after the asterisk.
  const place = city && t('air_puvra:air_quality_in_city', { city, air_quality_definition: '' });
  // Compares with undefined because an index of 0 is a real value. An index of 42 gives the place,
  // an asterisk and the text for the band "good".
  const verdict =
    aqi === undefined ? '' : `${place}*${t(`air_puvra:air_quality_definitions:${getAirQualityBand(aqi)}`)}`;
  const Mark = isOpen ? CollapseIcon : ExpandIcon;

  return (
    <Touchable accessibilityState={{ expanded: isOpen }} style={styles.card} onPress={toggle}>
      <View style={styles.row}>
        <OutdoorAirQualityIcon iconColor={text} size={28} />
        <View style={styles.title}>
          <Label text={t('air_puvra:outdoor_air_quality')} numberOfLines={1} />
          <Label small text={city} numberOfLines={1} style={styles.quiet} />
        </View>
        <View style={styles.index}>
          <Label text={aqi === undefined ? UNKNOWN : String(aqi)} style={styles.number} />
          <Label subLabel text="AQI" />
        </View>
      </View>
      <AirQualityShowOnSlider width={Math.round(width - BAR_SPACING)} aqi={aqi} />
      <View style={styles.row}>
        <View style={styles.sentence}>
          <SpanFormatter data={verdict} wrapperStyle={styles.text} spanStyle={styles.text} />
        </View>
        <Mark iconColor={text} />
      </View>
      <FoldingContent isOpen={isOpen} progress={progress}>
        <View style={styles.pollutants}>
          {pollutants.map(([key, sign, small]) => (
            <Pollutant key={key} sign={sign} small={small} reading={air[key]} />
          ))}
        </View>
      </FoldingContent>
    </Touchable>
  );
}

interface PollutantProps {
  sign: string;
  small: string;
  /**
   * Borrowed from CO, but used for the reading of each pollutant in the list.
   */
  reading: OutdoorAir['CO'];
}

/**
 * Without a reading, the value is a dash and the unit stays undefined. Numbers follow the app's
 * language, so 12.3 is written 12,3 in German.
 */
function Pollutant({ sign, small, reading }: PollutantProps) {
  const { i18n } = useTranslation();
  const [styles] = useTheme(sheet);
  return (
    <View style={styles.pollutant}>
      <View style={styles.sign}>
        <Label small text={sign} />
        <Label subLabel text={small} />
      </View>
      <Label small text={reading ? reading.value.toLocaleString(i18n.language) : UNKNOWN} />
      <Label subLabel text={reading?.unit} numberOfLines={1} />
    </View>
  );
}

/**
 * Used by both the card and Pollutant. The title and the sentence take the free width, which
 * pushes the index and the fold icon to the right edge.
 */
const sheet = createThemedStyles(({ card, quiet, border, size }) => ({
  card: { backgroundColor: card, borderRadius: 16, padding: size.l, gap: size.m },
  row: { flexDirection: 'row', alignItems: 'center', gap: size.m },
  title: { flex: 1 },
  quiet: { color: quiet },
  index: { alignItems: 'flex-end' },
  number: Fonts.titleMedium,
  sentence: { flex: 1 },
  text: { fontSize: 14, lineHeight: 20 },
  pollutants: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    paddingTop: size.m,
    borderTopWidth: 1,
    borderTopColor: border,
  },
  pollutant: { alignItems: 'center' },
  sign: { flexDirection: 'row', alignItems: 'flex-end' },
}));
