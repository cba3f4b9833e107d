/*
 * Shows the state of the purifier's filter as a card that opens the filter details when pressed.
 * The device comes from the surrounding purifier context, and `useFilterLife` supplies the
 * remaining days and percentage, from which the border, icon and texts are derived.
 */
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { navigate } from '#/core/navigation/navigation';
import { DeviceSettingsRoute } from '#/core/navigation/routes';
import { FilterIcon, InsertFilterIcon, UtilRight } from '#/icons';
import { Label } from '#/ui/Label';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { useAirPuvra } from '../airPuvraContext';
import { useFilterLife } from '../filters/useFilterLife';

/**
 * Both limits are inclusive: 10 percent already counts as low, and 1 percent as used up.
 */
const LOW_PERCENT = 10;
const USED_UP_PERCENT = 1;

export function AirPuvraFilterStatus() {
  const { t } = useTranslation();
  const [styles, { text, disabled, notification, danger }] = useTheme(sheet);
  const { localDeviceId } = useAirPuvra();
  const { device, days, percent, isMissing } = useFilterLife(localDeviceId);
  const isLow = percent <= LOW_PERCENT;
  const isUsedUp = percent <= USED_UP_PERCENT;
  // The order matters, because a used-up filter is also low. At 1 percent both flags are true and
  // `danger` must win, while 8 percent gives `notification`. A missing filter comes first,
  // whatever its percentage. The transparent default keeps the border's width, so the card doesn't
  // change size between states.
  const borderColor = isMissing ? disabled : isUsedUp ? danger : isLow ? notification : 'transparent';
  const Icon = isMissing || isLow ? InsertFilterIcon : FilterIcon;
  // Without a `device` record the press does nothing, since the detail screen needs one as its
  // parameter.
  const navigateToFilterRemainTimeScreen = () =>
    device && navigate(DeviceSettingsRoute.AIR_PUVRA_FILTER_DETAIL, { entity: device });
  return (
    <Touchable onPress={navigateToFilterRemainTimeScreen} style={[styles.card, { borderColor }]}>
      <Icon iconColor={text} size={28} />
      <View style={styles.texts}>
        <Label text={t(isMissing ? 'air_puvra:insert_filter_please' : 'air_puvra:filter_life_time')} />
        {isMissing ? (
          <Label small text={t('air_puvra:set_up_new_filter')} style={styles.quiet} />
        ) : isUsedUp ? (
          <Label small text={`1% - ${t('air_puvra:change_filter')}!`} style={{ color: danger }} />
        ) : (
          <Label small text={`${percent}%`} style={styles.quiet} />
        )}
      </View>
      {isMissing ? (
        <UtilRight iconColor={text} />
      ) : (
        <View style={styles.days}>
          <Label text={String(days)} style={styles.number} />
          <Label subLabel text={t(days > 1 ? 'common:days' : 'common:day')} />
        </View>
      )}
    </Touchable>
  );
}

const sheet = createThemedStyles(({ card, quiet, size }) => ({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: size.m,
    padding: size.l,
    borderRadius: 16,
    borderWidth: 2,
    backgroundColor: card,
  },
  texts: { flex: 1 },
  quiet: { color: quiet },
  days: { alignItems: 'center' },
  number: Fonts.titleMedium,
}));
