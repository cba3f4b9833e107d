import { type RouteProp, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useDevicesState } from '#/control/deviceStateContext';
import type { AppScreens } from '#/core/navigation/navigation';
import type { DeviceSettingsRoute } from '#/core/navigation/routes';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { actionHeader } from '#/ui/layouts/headerConfig';
import { ScreenLayout } from '#/ui/layouts/ScreenLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { Paragraph } from '#/ui/Paragraph';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useHoursUsed, type WearPart, wearPartIcons } from './maintenance';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [DeviceSettingsRoute.MAINTENANCE_DETAIL]: { selectedItem: WearPart; localDeviceId: string };
  }
}

/** Explains how to clean a wearing part. After replacing the part, the user can reset its hour counter here. */
export function MaintenanceDetailScreen() {
  const { selectedItem: part, localDeviceId } =
    useRoute<RouteProp<AppScreens, typeof DeviceSettingsRoute.MAINTENANCE_DETAIL>>().params;
  const { t } = useTranslation();
  const [styles, { accent }] = useTheme(sheet);
  const { setValue, fetchState } = useDevicesState();
  const hours = useHoursUsed(localDeviceId, part);
  const Icon = wearPartIcons[part];
  const reset = async () => {
    await setValue(localDeviceId, part, true, undefined, { action: 'reset' });
    fetchState(localDeviceId, true); // gets the new value of the counter
  };
  const resetButton = (
    <Button size="s" text={t('vacuum:commands:reset_counter')} onPress={() => void reset()} />
  );
  return (
    <ScreenLayout
      headerConfig={actionHeader('arrow', resetButton)}
      screenBehavior={preDefinedScreenBehaviorCombinations.scroll}
    >
      <Header headline={t(`vacuum_settings:care_maintenance:${part}:title`)} />
      <View style={styles.picture}>
        <Icon size={176} iconColor={accent} />
      </View>
      <Paragraph
        center
        style={styles.hours}
        text={`${t('vacuum_settings:care_maintenance:hours_used')} ${hours} ${t('common:hours')}`}
      />
      <Paragraph text={t(`vacuum_settings:care_maintenance:${part}:description`)} />
    </ScreenLayout>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  hours: { marginBottom: size.l },
  picture: { alignItems: 'center', marginVertical: size.l },
}));
