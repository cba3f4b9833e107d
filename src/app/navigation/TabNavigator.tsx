import {
  type BottomTabBarButtonProps,
  type BottomTabNavigationOptions,
  createBottomTabNavigator,
} from '@react-navigation/bottom-tabs';
import { PlatformPressable } from '@react-navigation/elements';
import { useNavigationState, useRoute } from '@react-navigation/native';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useSelector } from 'react-redux';
import { getConfig, getIsVanteriBlackSkinUser, getSpotlightVersion } from '#/core/appSlice';
import type { RouteName } from '#/core/navigation/navigation';
import { Route } from '#/core/navigation/routes';
import type { StoreState } from '#/core/store/storeAccess';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { getDeviceList } from '#/devices/devicesSlice';
import { useUpdateQueueLength } from '#/firmware/updateQueueStore';
import { TabIcon } from '#/icons';
import { readFontScale } from '#/platform/fontScale';
import { LazyScreenView } from '#/ui/navigation/LazyScreenView';
import { createThemedStyles, defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { PageAboveTabBar, SlidingTabBar, TAB_BAR_MARGIN } from './SlidingTabBar';
import { tabScreens } from './screens';

const Tab = createBottomTabNavigator();

interface TabDescription {
  name: RouteName;
  label: string;
  icon: string;
  popToTopOnBlur: boolean;
}

type BadgeStyle = BottomTabNavigationOptions['tabBarBadgeStyle'];

const tabs: readonly TabDescription[] = [
  { name: Route.DEVICES_GROUPS_ROOMS, label: 'home:title', icon: 'home', popToTopOnBlur: true },
  {
    name: Route.AUTOMATIONS_ROUTINES_TIMERS,
    label: 'automation:overline',
    icon: 'automation',
    popToTopOnBlur: false,
  },
  { name: Route.EXPLORE, label: 'explore:overline', icon: 'spotlight', popToTopOnBlur: false },
  { name: Route.SETTING, label: 'setting:overline', icon: 'settings', popToTopOnBlur: true },
];

export function TabNavigator() {
  const { t } = useTranslation();
  const { top } = useSafeAreaInsets();
  const [styles, { background, tab: colors, primary, black, error, white }] = useTheme(sheet);
  const hasExplore = useHasExplore();
  const badgeCounts: Partial<Record<RouteName, number>> = {
    [Route.EXPLORE]: useHasNews() ? 1 : 0,
    [Route.SETTING]: useUpdateQueueLength(),
  };
  const badgeColors: Partial<Record<RouteName, BadgeStyle>> = {
    [Route.EXPLORE]: { backgroundColor: primary, color: black },
    [Route.SETTING]: { backgroundColor: error, color: white },
  };
  const badgeSize = getBadgeSize();

  return (
    <View style={[styles.screen, { marginTop: top }]}>
      <Tab.Navigator
        tabBar={(props) => <SlidingTabBar {...props} />}
        screenOptions={{
          headerShown: false,
          tabBarShowLabel: false,
          tabBarButton: TabButton,
          tabBarStyle: styles.bar,
          sceneStyle: { backgroundColor: background },
        }}
      >
        {tabs.map(({ name, label, icon, popToTopOnBlur }) => {
          const screen = tabScreens[name];
          if (!screen || (name === Route.EXPLORE && !hasExplore)) return null;
          const count = badgeCounts[name] || undefined;
          return (
            <Tab.Screen
              key={name}
              name={name}
              options={{
                popToTopOnBlur,
                tabBarAccessibilityLabel: count
                  ? t('spoken:news', { name: t(label), number: count })
                  : t(label),
                tabBarBadge: count,
                tabBarBadgeStyle: { ...badgeSize, ...badgeColors[name] },
                tabBarIcon: ({ focused }) => (
                  <TabIcon
                    iconName={`navigation_${icon}${focused ? '_active' : ''}`}
                    iconColor={focused ? colors.active : colors.inactive}
                    size={35}
                  />
                ),
              }}
            >
              {(props) => (
                <TabPage>
                  <LazyScreenView screen={screen} {...props} />
                </TabPage>
              )}
            </Tab.Screen>
          );
        })}
      </Tab.Navigator>
    </View>
  );
}

/** Hides tabs that aren't open. They stay rendered behind the open one, and would show through a transparent theme. */
function TabPage({ children }: { children: ReactNode }) {
  const [styles] = useTheme(sheet);
  const { key, name } = useRoute();
  const isOpen = useNavigationState(({ routes, index }) => routes[index]?.key === key);
  return (
    <View {...{ inert: !isOpen }} style={[styles.screen, !isOpen && styles.hidden]}>
      {/* The first tab wraps its screens itself, because some of them cover the tab bar. */}
      {name === Route.DEVICES_GROUPS_ROOMS ? children : <PageAboveTabBar>{children}</PageAboveTabBar>}
    </View>
  );
}

/**
 * Removes `onLongPress`, so that a long press opens the tab as well. Removes `href`, because a browser would drag the
 * link if the mouse moves during a click.
 */
const TabButton = (props: BottomTabBarButtonProps) => (
  <PlatformPressable {...props} href={undefined} onLongPress={undefined} pressOpacity={1} />
);

/**
 * Whether to show the tab with the maker's news. Customers of the partner Vanteri only see it if they have one of the
 * maker's devices.
 */
function useHasExplore(): boolean {
  const [, , { id }] = useTheme(defaultStyleSheetFactory);
  const isPartnerUser = useSelector(getIsVanteriBlackSkinUser);
  // Selects only a boolean, so that a device's report doesn't render all tabs again.
  const ownsDevice = useSelector((state: StoreState) =>
    getDeviceList(state).some(({ productId }) => productId.startsWith('@tovra')),
  );
  const isPartner = isPartnerUser || id === ThemeVariants.VANTERI;
  return !isPartner || ownsDevice;
}

function useHasNews(): boolean {
  const seen = useSelector(getSpotlightVersion);
  return seen !== (useSelector(getConfig).currentSpotlightVersion ?? 1);
}

/** The navigator's default size for badges, in pixels. */
const BADGE_SIZE = 18;
/** The size of the largest badge that doesn't hide the tab's icon, in pixels. */
const LARGEST_BADGE = 24;

function getBadgeSize() {
  const size = Math.min(BADGE_SIZE * readFontScale(), LARGEST_BADGE);
  const text = size / readFontScale();
  return {
    minWidth: size,
    height: size,
    borderRadius: size / 2,
    fontSize: text * 0.72,
    lineHeight: text * 0.95,
  };
}

const sheet = createThemedStyles(({ background }) => ({
  screen: { flex: 1 },
  bar: {
    paddingTop: 8,
    marginBottom: TAB_BAR_MARGIN,
    borderTopWidth: 0,
    borderTopColor: 'transparent',
    backgroundColor: background,
    elevation: 0,
    shadowOpacity: 0,
  },
  hidden: { opacity: 0 },
}));
