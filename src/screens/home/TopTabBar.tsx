import type { MaterialTopTabBarProps } from '@react-navigation/material-top-tabs';
import { useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { useCloudTrouble } from '#/communication/cloud/api/useCloudTrouble';
import { getWeatherConditions } from '#/core/appSlice';
import { Route } from '#/core/navigation/routes';
import { getIsMusicEnabled } from '#/devices/effects/musicSyncSlice';
import { useMusicSyncMicrophoneValidation } from '#/effects/musicSync/useMusicSyncMicrophoneValidation';
import { AddButton, CloudConnectionOfflineIcon } from '#/icons';
import { Header } from '#/ui/Header';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { TILE_SPACING } from '#/ui/tileSpacing';
import { DiscoBall } from '../musicSync/DiscoBall';
import { getMenuEntries } from './menu/menuEntries';
import { useMenu } from './menu/useMenu';
import { TabStrip } from './TabStrip';

/** The heading and tabs of the home and schedules screens. */
export function TopTabBar(props: MaterialTopTabBarProps) {
  const [styles] = useTheme(sheet);
  return (
    <View style={styles.bar}>
      <TabsHeader />
      <TabStrip {...props} />
    </View>
  );
}

function TabsHeader() {
  const { t } = useTranslation();
  const { name: routeName } = useRoute();
  const isHome = routeName === Route.DEVICE_GROUP_ROOM;
  const [styles, { primary, danger, button }] = useTheme(sheet);
  const weather = useSelector(getWeatherConditions);
  const trouble = useCloudTrouble();
  const { show } = useMenu();
  const isMusicSyncEnabled = useSelector(getIsMusicEnabled);
  useMusicSyncMicrophoneValidation();
  return (
    <Header
      headline={isHome ? t('home:title') : 'Smart Skills'}
      weatherInfo={isHome ? weather : undefined}
      rightElement={
        <View style={styles.actions}>
          {trouble && (
            <View
              role="img"
              aria-label={t(trouble === 'cloudIsDown' ? 'intro:no_cloud_connection' : 'error:offline:title')}
            >
              <CloudConnectionOfflineIcon size={24} iconColor={danger} />
            </View>
          )}
          {isMusicSyncEnabled && <DiscoBall />}
          {getMenuEntries(routeName).length > 0 && (
            <Touchable reach={4} accessibilityLabel={t('common:add')} onPress={() => show(routeName)}>
              <AddButton size={36} backgroundColor={primary} iconColor={button.text} />
            </Touchable>
          )}
        </View>
      }
    />
  );
}

const sheet = createThemedStyles(({ size }) => ({
  bar: { paddingHorizontal: TILE_SPACING / 2, paddingTop: size.l },
  actions: { flexDirection: 'row', alignItems: 'center', gap: size.l },
}));
