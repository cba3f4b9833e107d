/*
 * Shows how much life the filter of one purifier has left, and leads to the loyalty program, the
 * shop and the filter change. The route's `entity` supplies the name and the id; `useFilterLife`
 * looks up the filter's values by that id. They feed the texts and the progress bar, and a missing
 * filter replaces the picture with an icon. The id is then handed to the first screen of the
 * filter change.
 */
import { type RouteProp, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { Image, View } from 'react-native';
import { type AppScreens, navigate } from '#/core/navigation/navigation';
import { DeviceSettingsRoute, ModalRoute } from '#/core/navigation/routes';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { FilterNotFound, UtilRight } from '#/icons';
import { getAppPicture } from '#/icons/appPictures';
import { openAddress } from '#/platform/links';
import { Box } from '#/ui/Box';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { Label } from '#/ui/Label';
import { backHeader } from '#/ui/layouts/headerConfig';
import { ScreenLayout } from '#/ui/layouts/ScreenLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { ProgressBarThreshold } from '#/ui/ProgressBarThreshold';
import { RowCard } from '#/ui/RowCard';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { useFilterLife } from './useFilterLife';

/**
 * Declaration merging adds these routes to the app's `ScreenParams`, so that the params given to
 * `navigate` and read with `useRoute` are type-checked. Both scan routes carry only the purifier's
 * id, which the scan needs in order to know the purifier. A route's entry must change together
 * with its callers and its screen.
 */
declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [DeviceSettingsRoute.AIR_PUVRA_FILTER_DETAIL]: { entity: DeviceRecord };
    [ModalRoute.SCAN_NEW_FILTER]: { localDeviceId: string };
    [ModalRoute.SCAN_NOW]: { localDeviceId: string };
  }
}

/** A filter change starts here. */
export function AirPuvraFilterDetailScreen() {
  const { entity } =
    useRoute<RouteProp<AppScreens, typeof DeviceSettingsRoute.AIR_PUVRA_FILTER_DETAIL>>().params;
  const { localDeviceId } = entity;
  const { t } = useTranslation();
  const [styles, colors] = useTheme(sheet);
  const { days, percent: left, modelNo, isMissing } = useFilterLife(localDeviceId);
  // A missing filter counts as 0%, whatever `left` says, so the number and the bar agree with the
  // icon. The label follows the same idea: its key ends in 0 if the filter is missing, and also if
  // `modelNo` is undefined or empty.
  const percent = isMissing ? 0 : left;
  // The steps rise from 3 to 100, and the last one equals the bar's `max`, so they cover the whole
  // range. The list is built here because three of its colours come from the theme; the colour for
  // 10 is the same in every theme.
  const threshold = [
    { value: 3, color: colors.error },
    { value: 10, color: '#F26906' },
    { value: 25, color: colors.notification },
    { value: 100, color: colors.green },
  ];
  return (
    <ScreenLayout headerConfig={backHeader} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
      <Header overline={entity.name} headline={t('air_puvra:air_filter')} />
      <View style={styles.picture}>
        {isMissing ? (
          <FilterNotFound iconColor={colors.text} size={150} />
        ) : (
          <Image source={getAppPicture('pq3_filter')} resizeMode="contain" style={styles.filter} />
        )}
      </View>
      <Box style={styles.life}>
        <View style={styles.row}>
          <View style={styles.texts}>
            <Label text={t(`air_puvra:filter_types:${isMissing ? 0 : modelNo || 0}`)} />
            <Label small text={t('drinu:remaining_days', { days })} style={styles.quiet} />
          </View>
          <Label text={`${percent}%`} style={styles.percent} />
        </View>
        <ProgressBarThreshold
          name={t('drinu:remaining_days', { days })}
          value={percent}
          max={100}
          threshold={threshold}
        />
      </Box>
      <RowCard
        rows={[
          {
            label: t('air_puvra:filter_replacement:6_year_loyalty_program'),
            rightElement: <UtilRight iconColor={colors.text} />,
            // The route gets no params, so the program's screen isn't told which purifier it was
            // opened from.
            onPress: () => navigate(DeviceSettingsRoute.LOYALTY_PROGRAM),
          },
        ]}
      />
      <View style={styles.buttons}>
        <Button
          outline
          text={t('air_puvra:order_new_filter')}
          onPress={() => void openAddress(`${t('common:shop_url')}/collections/air-purifiers`)}
        />
        <Button
          text={t('air_puvra:change_filter')}
          onPress={() => navigate(ModalRoute.SCAN_NEW_FILTER, { localDeviceId })}
        />
      </View>
    </ScreenLayout>
  );
}

/**
 * `texts` takes the width that the percentage leaves free, so a long filter name wraps instead of
 * pushing the number out of the row. The picture's height follows from its width: in a container
 * 400 wide, it is 200 wide and 200 / 1.3, or about 154, high.
 */
const sheet = createThemedStyles(({ quiet, size }) => ({
  picture: { alignItems: 'center', marginBottom: size.xl },
  filter: { width: '50%', aspectRatio: 1.3 },
  life: { flexDirection: 'column', gap: size.l, marginBottom: size.l },
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  texts: { flex: 1 },
  quiet: { color: quiet },
  percent: Fonts.titleLarge,
  buttons: { gap: size.l, marginVertical: size.xl },
}));
