import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { AnimationView } from '#/animations/AnimationView';
import { airQualityLevels, getAirQualityLevel } from '#/control/appliances/airQualityLevels';
import { getAirQualityColor } from '#/control/appliances/getAirQualityColor';
import { Label } from '#/ui/Label';
import { OverlayContainer } from '#/ui/OverlayContainer';
import { Paragraph } from '#/ui/Paragraph';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';

interface AirQualityDisplayProps {
  level?: number;
  concentration?: number;
  /** The width of the coloured wheel, in pixels. */
  size: number;
}

/** Shows the air quality in the same colour as the purifier's light, with a legend of all colours. */
export function AirQualityDisplay({ level = 0, concentration, size }: AirQualityDisplayProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  return (
    <View style={styles.column}>
      <OverlayContainer
        back={
          <AnimationView source={getAirQualityLevel(level).wheel} style={{ width: size, height: size }} />
        }
        front={
          <View style={styles.badge}>
            <Label text={concentration === undefined ? '–' : String(concentration)} style={styles.number} />
            <Label subLabel text="µg/m³" />
          </View>
        }
      />
      <Label text={`${t(`air_puvra:air_quality_level_v1:${level}`)}!`} />
      <Paragraph text={t(`air_puvra:air_quality_level_v1_explain:${level}`)} style={styles.centred} />
      <View style={styles.legend}>
        {/* The entries wrap in pairs, so that none is alone on a line on narrow screens. */}
        {[0, 2].map((first) => (
          <View key={first} style={styles.pair}>
            {airQualityLevels.slice(first, first + 2).map(({ legend }, index) => (
              <View key={legend} style={styles.entry}>
                <View style={[styles.dot, { backgroundColor: getAirQualityColor(first + index) }]} />
                <Label subLabel text={legend} />
              </View>
            ))}
          </View>
        ))}
      </View>
    </View>
  );
}

const sheet = createThemedStyles(({ cardSecondary, size }) => ({
  column: { alignItems: 'center', gap: size.l },
  badge: {
    width: 128,
    height: 128,
    borderRadius: 64,
    alignItems: 'center',
    justifyContent: 'center',
    // Always opaque, unlike `card`, so that the animation behind this badge doesn't show through.
    backgroundColor: cardSecondary,
  },
  number: Fonts.titleLarge,
  centred: { textAlign: 'center' },
  legend: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: size.m },
  pair: { flexDirection: 'row', gap: size.m },
  entry: { flexDirection: 'row', alignItems: 'center', gap: size.s },
  dot: { width: 8, height: 8, borderRadius: 4 },
}));
