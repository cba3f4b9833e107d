import type { MaterialTopTabBarProps } from '@react-navigation/material-top-tabs';
import { useRoute } from '@react-navigation/native';
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { Animated, Easing, Text, useWindowDimensions, View } from 'react-native';
import { useSelector } from 'react-redux';
import { useCloudHealthCheckStore } from '#/communication/cloud/api/cloudHealthCheck';
import { appActions, getWeatherConditions, type HomeTab } from '#/core/appSlice';
import { Route } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { AddButton, CloudConnectionOfflineIcon } from '#/icons';
import { Header } from '#/ui/Header';
import { useNativeDriver } from '#/ui/motion';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ibmWeights } from '#/ui/theme/typography';
import { TILE_SPACING } from '#/ui/tileSpacing';
import { getMenuEntries } from './menu/menuEntries';
import { useMenu } from './menu/useMenu';
import { TabBarGradient } from './TabBarGradient';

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
          {!isCloudReached && <CloudConnectionOfflineIcon size={24} iconColor={error} />}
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

function TabStrip({ state, descriptors, navigation }: MaterialTopTabBarProps) {
  const [styles, , { id: themeId }] = useTheme(sheet);
  const isPartner = themeId === ThemeVariants.VANTERI;
  const { width } = useWindowDimensions();
  const tabWidth = (width - TILE_SPACING) / state.routes.length;
  const position = useRef(new Animated.Value(state.index)).current;
  useEffect(() => {
    Animated.timing(position, {
      toValue: state.index,
      duration: 100,
      easing: Easing.inOut(Easing.ease),
      useNativeDriver,
    }).start();
  }, [position, state.index]);
  const isMiddle = state.index > 0 && state.index < state.routes.length - 1;

  return (
    <View accessibilityRole="tablist" style={[styles.strip, isPartner && styles.partnerStrip]}>
      <Animated.View
        style={[
          styles.indicator,
          isPartner && styles.partnerIndicator,
          { width: tabWidth, transform: [{ translateX: Animated.multiply(position, tabWidth) }] },
        ]}
      >
        {isPartner && <TabBarGradient index={state.index} style={isMiddle ? styles.square : styles.round} />}
      </Animated.View>
      {state.routes.map((route, index) => {
        const { tabBarLabel, title, tabBarAccessibilityLabel } = descriptors[route.key]?.options ?? {};
        const isSelected = index === state.index;
        const press = () => {
          const { defaultPrevented } = navigation.emit({
            type: 'tabPress',
            target: route.key,
            canPreventDefault: true,
          });
          if (!isSelected && !defaultPrevented) navigation.navigate(route.name, route.params);
        };
        return (
          <Touchable
            key={route.key}
            accessibilityRole="tab"
            aria-selected={isSelected}
            accessibilityLabel={tabBarAccessibilityLabel}
            accessibilityHint={tabBarAccessibilityLabel}
            onPress={press}
            onLongPress={() => navigation.emit({ type: 'tabLongPress', target: route.key })}
            style={[styles.tab, { width: tabWidth }]}
          >
            <Text numberOfLines={1} style={[styles.label, isSelected && styles.selectedLabel]}>
              {typeof tabBarLabel === 'string' ? tabBarLabel : (title ?? route.name)}
            </Text>
          </Touchable>
        );
      })}
    </View>
  );
}

const sheet = createThemedStyles(({ primary, card, disabled, button, size }) => ({
  bar: { paddingHorizontal: TILE_SPACING / 2, paddingTop: size.l },
  actions: { flexDirection: 'row', alignItems: 'center', gap: size.l },
  strip: {
    flexDirection: 'row',
    marginBottom: size.l,
    borderRadius: size.button.borderRadius,
    backgroundColor: card,
  },
  partnerStrip: { height: 2 * size.l + 32, borderWidth: 2, borderColor: 'white' },
  indicator: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    borderRadius: size.button.borderRadius,
    backgroundColor: primary,
  },
  partnerIndicator: { backgroundColor: 'transparent', borderRadius: size.button.borderRadius - 2 },
  square: { borderRadius: 0 },
  round: { borderRadius: size.borderRadius },
  tab: { alignItems: 'center', justifyContent: 'center', paddingVertical: 14 },
  label: { ...ibmWeights.semibold, fontSize: 16, lineHeight: 20, textAlign: 'center', color: disabled },
  selectedLabel: { color: button.text },
}));
