import type { MaterialTopTabBarProps } from '@react-navigation/material-top-tabs';
import { useRoute } from '@react-navigation/native';
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { useCloudHealthCheckStore } from '#/communication/cloud/api/cloudHealthCheck';
import { appActions, getWeatherConditions, type HomeTab } from '#/core/appSlice';
import { Route } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import { AddButton, CloudConnectionOfflineIcon } from '#/icons';
import { Header } from '#/ui/Header';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { TILE_SPACING } from '#/ui/tileSpacing';
import { getMenuEntries } from './menu/menuEntries';
import { useMenu } from './menu/useMenu';
import { TabStrip } from './TabStrip';

const homeTabs: HomeTab[] = ['rooms', 'groups', 'devices'];

/** The heading of the home and of the schedules, and the tabs that belong to it. */
export function TopTabBar(props: MaterialTopTabBarProps) {
  const { index } = props.state;
  const { name: routeName } = useRoute();
  const [styles] = useTheme(sheet);
  const isHome = routeName === Route.DEVICE_GROUP_ROOM;
  useEffect(() => {
    const tab = homeTabs[index];
    if (isHome && tab) dispatch(appActions.setActiveRoomDeviceTab(tab));
  }, [isHome, index]);

  return (
    <View style={styles.bar}>
      <TabsHeader routeName={routeName} isHome={isHome} />
      <TabStrip {...props} />
    </View>
  );
}

function TabsHeader({ routeName, isHome }: { routeName: string; isHome: boolean }) {
  const { t } = useTranslation();
  const [styles, { primary, error, button }] = useTheme(sheet);
  const weather = useSelector(getWeatherConditions);
  const isCloudReached = useCloudHealthCheckStore(({ isConnected }) => isConnected);
  const { show } = useMenu();
  return (
    <Header
      headline={isHome ? t('home:title') : 'Smart Skills'}
      weatherInfo={isHome ? weather : undefined}
      rightElement={
        <View style={styles.actions}>
          {!isCloudReached && (
            <View role="img" aria-label={t('intro:no_cloud_connection')}>
              <CloudConnectionOfflineIcon size={24} iconColor={error} />
            </View>
          )}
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
