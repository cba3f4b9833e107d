import { type RouteProp, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import type { AppScreens } from '#/core/navigation/navigation';
import type { DeviceSettingsRoute } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import { type DeviceRecord, deviceActions, getDeviceFieldByKey } from '#/devices/devicesSlice';
import { Header } from '#/ui/Header';
import { backHeader } from '#/ui/layouts/headerConfig';
import { ScreenLayout } from '#/ui/layouts/ScreenLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { RowCard } from '#/ui/RowCard';
import { Toggle } from '#/ui/Toggle';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [DeviceSettingsRoute.NOTIFICATIONS]: { entity: DeviceRecord };
  }
}

/** Lets the user turn push notifications about a vacuum's faults on or off. */
export function NotificationsScreen() {
  const { localDeviceId } =
    useRoute<RouteProp<AppScreens, typeof DeviceSettingsRoute.NOTIFICATIONS>>().params.entity;
  const { t } = useTranslation();
  const errors = Boolean(useSelector(getDeviceFieldByKey(localDeviceId, 'notificationPermissions'))?.errors);
  const toggle = () =>
    void dispatch(
      deviceActions.updateDevice({
        localDeviceId,
        notificationPermissions: { errors: !errors },
        debugId: 'updateErrorNotificationPermissions',
      }),
    );
  return (
    <ScreenLayout headerConfig={backHeader} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
      <Header
        headline={t('vacuum_settings:notifications:title')}
        paragraph={t('vacuum_settings:notifications:info')}
      />
      <RowCard
        rows={[
          {
            label: t('vacuum_settings:notifications:errors'),
            rightElement: <Toggle value={errors} onChange={toggle} />,
          },
        ]}
      />
    </ScreenLayout>
  );
}
