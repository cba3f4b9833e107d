/*
 * Draws a card with the progress of the loyalty programme: the number of registered filters, a row
 * of picture tiles, the remaining time with a bar, and optionally a button for the reward. It is
 * purely presentational, so the values come in as props and fall back to those of a programme that
 * has just begun. Two measures are shown independently of each other: the tiles follow the filter
 * count, while the bar follows the elapsed days. Whether the reward is unlocked is a third input,
 * which isn't derived from either of them.
 */
import { useTranslation } from 'react-i18next';
import { Image, View } from 'react-native';
import { getAppPicture } from '#/icons/appPictures';
import { Box } from '#/ui/Box';
import { Button } from '#/ui/Button';
import { Divider } from '#/ui/Divider';
import { Label } from '#/ui/Label';
import { ProgressBarThreshold } from '#/ui/ProgressBarThreshold';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { PROGRAM_DAYS } from './loyaltyProgram';

/** The pictures of the eight tiles: seven filters, and the purifier that is the reward. */
const PICTURES = [...Array.from({ length: 7 }, () => 'pq3_filter'), 'pq3_detail'];

/**
 * The values are optional, so that the card can be shown before they are known.
 */
interface RegisteredFiltersProps {
  registeredFilterCount?: number;
  /**
   * Appears as the number after the slash. The number of tiles comes from `PICTURES` instead.
   */
  targetFilterCount?: number;
  /**
   * An already formatted date. Without it, or with an empty string, the line is left out.
   */
  validUntil?: string;
  /**
   * Enables the button and selects the "unlocked" texts. A full count alone doesn't do that.
   */
  isEligible?: boolean;
  remainingDays?: number;
  /** Called when the user presses the button for the reward. Without this function, there is no button. */
  onPress?(): void;
}

export function RegisteredFilters(props: RegisteredFiltersProps) {
  const { registeredFilterCount = 0, targetFilterCount = 8, validUntil, isEligible = false } = props;
  // Without a number of days, the whole programme remains, so the bar starts at 0. With 548 days
  // left, it stands at 2192 - 548 = 1644 of 2192, which is 75 %.
  const { remainingDays = PROGRAM_DAYS, onPress } = props;
  const { t } = useTranslation();
  const [styles, { accent, brightness }] = useTheme(sheet);
  // Both ends have the same colour, so the bar doesn't change its colour as time passes.
  const threshold = [
    { value: 0, color: accent },
    { value: PROGRAM_DAYS, color: accent },
  ];
  // Serves twice: as the visible text next to the days and as the name of the progress bar.
  const redemption = t(isEligible ? 'common:redeem_unlocked' : 'common:redeem_available_in');
  return (
    <Box style={styles.card}>
      <View style={styles.row}>
        <View style={styles.texts}>
          <Label text={t('air_puvra:registered_filters')} />
          {validUntil ? (
            <Label small text={t('air_puvra:valid_until', { date: validUntil })} style={styles.quiet} />
          ) : null}
        </View>
        <Label text={`${registeredFilterCount}`} style={styles.count} />
        <Label text={`/ ${targetFilterCount}`} />
      </View>
      <View style={styles.tiles}>
        {PICTURES.map((picture, index) => {
          // With a count of 3, the tiles with index 0 to 2 are highlighted. The purifier has index
          // 7, so it stays faded until the count reaches 8.
          const isRegistered = index < registeredFilterCount;
          return (
            <View key={index} style={[styles.tile, { borderColor: isRegistered ? accent : brightness }]}>
              <Image
                source={getAppPicture(picture)}
                resizeMode="contain"
                style={[styles.picture, !isRegistered && styles.faded]}
              />
            </View>
          );
        })}
        <Divider matchParentWidth />
      </View>
      <View style={styles.row}>
        <Label text={redemption} style={styles.texts} />
        <Label text={`${remainingDays} ${t(remainingDays > 1 ? 'common:days' : 'common:day')}`} />
      </View>
      <ProgressBarThreshold
        name={redemption}
        value={PROGRAM_DAYS - remainingDays}
        max={PROGRAM_DAYS}
        threshold={threshold}
      />
      {onPress && (
        <Button
          disabled={!isEligible}
          text={t(isEligible ? 'common:redeem_now' : 'common:locked')}
          onPress={onPress}
        />
      )}
    </Box>
  );
}

/**
 * The tiles' background and the border of unregistered tiles share the colour `brightness`, so
 * such a tile seems to have no border. Its width stays the same, which keeps the pictures from
 * shifting when a filter is registered.
 */
const sheet = createThemedStyles(({ brightness, quiet, size }) => ({
  card: { flexDirection: 'column', gap: size.l },
  row: { flexDirection: 'row', alignItems: 'center', gap: size.s },
  texts: { flex: 1 },
  quiet: { color: quiet },
  count: Fonts.titleLarge,
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: size.l, paddingBottom: size.l },
  /** Makes rows of four tiles. Because of the gaps, a fifth tile of 20 % doesn't fit. */
  tile: {
    flexGrow: 1,
    flexBasis: '20%',
    aspectRatio: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderRadius: 8,
    backgroundColor: brightness,
  },
  picture: { width: '87.5%', height: '87.5%' },
  faded: { opacity: 0.2 },
}));
