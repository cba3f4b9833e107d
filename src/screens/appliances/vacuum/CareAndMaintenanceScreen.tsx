/*
 * Lists the wearing parts of a vacuum with the hours that they have been used, and links to a shop
 * for spare parts. The device comes from the route's parameters, and its local ID is passed down
 * to the list items, which look up their own hours. Pressing an item opens the detail screen with
 * the part and the same ID.
 */
import { type RouteProp, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { getConfig } from '#/core/appSlice';
import { type AppScreens, navigate } from '#/core/navigation/navigation';
import { DeviceSettingsRoute } from '#/core/navigation/routes';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { maintenanceKeys } from '#/devices/vacuum';
import { openAddress } from '#/platform/links';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { ListItem } from '#/ui/ListItem';
import { backHeader } from '#/ui/layouts/headerConfig';
import { ScreenLayout } from '#/ui/layouts/ScreenLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { useHoursUsed, type WearPart, wearPartIcons } from './maintenance';

/**
 * Adds this screen's parameters to the shared navigation types. That lets `useRoute` below know
 * that `params.entity` is a device.
 */
declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [DeviceSettingsRoute.MAINTENANCE]: { entity: DeviceRecord };
  }
}

export function CareAndMaintenanceScreen() {
  // Takes just the ID from the device record. The record in the route is the one from the time of
  // navigation, so later changes to the device wouldn't show in it.
  const { localDeviceId } =
    useRoute<RouteProp<AppScreens, typeof DeviceSettingsRoute.MAINTENANCE>>().params.entity;
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  // The configured shop address takes precedence. If it is missing or empty, the button opens the
  // translated default address, which is why the fallback uses `||` rather than `??`.
  const { zr2PartsShopURL } = useSelector(getConfig);
  return (
    <ScreenLayout headerConfig={backHeader} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
      <Header headline={t('vacuum_settings:care_maintenance:title')} />
      <View style={styles.parts}>
        {maintenanceKeys.map(({ key }) => (
          <MaintenanceItem key={key} part={key} localDeviceId={localDeviceId} />
        ))}
      </View>
      <Button
        text={t('vacuum_settings:care_maintenance:care_kit:shopText')}
        onPress={() => void openAddress(zr2PartsShopURL || t('common:shop_url'))}
      />
    </ScreenLayout>
  );
}

/**
 * A component of its own, because it calls a hook for its part, which the callback of `map` in the
 * screen mustn't do.
 */
function MaintenanceItem({ part, localDeviceId }: { part: WearPart; localDeviceId: string }) {
  const { t } = useTranslation();
  const [styles, { accent }] = useTheme(sheet);
  // Needs a capital letter, since JSX would take a lowercase name for a built-in element.
  const Icon = wearPartIcons[part];
  const hours = useHoursUsed(localDeviceId, part);
  return (
    <ListItem
      icon={<Icon size={48} iconColor={accent} />}
      label={t(`vacuum_settings:care_maintenance:${part}:title`)}
      subLabel={`${t('vacuum_settings:care_maintenance:hours_used')} ${hours} ${t('common:hours')}`}
      subLabelStyle={styles.hours}
      onPress={() => navigate(DeviceSettingsRoute.MAINTENANCE_DETAIL, { selectedItem: part, localDeviceId })}
    />
  );
}

/**
 * The text transform follows the spread, so it overrides one that the font style may bring along.
 */
const sheet = createThemedStyles(({ size }) => ({
  parts: { gap: size.m, marginBottom: size.xl },
  hours: { ...Fonts.placeholder, textTransform: 'none' },
}));
