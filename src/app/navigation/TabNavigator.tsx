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
  /** Brings the tab back to its first screen when the user leaves it. */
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
  const news: Partial<Record<RouteName, number>> = {
    [Route.EXPLORE]: useHasNews() ? 1 : 0,
    [Route.SETTING]: useUpdateQueueLength(),
  };
  const badgeColors: Partial<Record<RouteName, BadgeStyle>> = {
    [Route.EXPLORE]: { backgroundColor: primary, color: black },
    [Route.SETTING]: { backgroundColor: error, color: white },
  };
  const badgeSize = sizeBadge();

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
          const count = news[name] || undefined;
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

/** Tabs that the user has left lie behind the open one, and would shine through a transparent theme. */
function TabPage({ children }: { children: ReactNode }) {
  const [styles] = useTheme(sheet);
  const { key, name } = useRoute();
  const isOpen = useNavigationState(({ routes, index }) => routes[index]?.key === key);
  return (
    <View {...{ inert: !isOpen }} style={[styles.screen, !isOpen && styles.left]}>
      {/* The screens of the first tab tell by themselves which of them cover the bar. */}
      {name === Route.DEVICES_GROUPS_ROOMS ? children : <PageAboveTabBar>{children}</PageAboveTabBar>}
    </View>
  );
}

/**
 * The bar would only tell others of a long press. Without that, a slow finger opens the tab like any other. Nor is it
 * a link: a mouse that slips would drag it away and press nothing.
 */
const TabButton = (props: BottomTabBarButtonProps) => (
  <PlatformPressable {...props} href={undefined} onLongPress={undefined} pressOpacity={1} />
);

/** Users of the partner's skin see the maker's news only once they own one of the maker's devices. */
function useHasExplore(): boolean {
  const [, , { id }] = useTheme(defaultStyleSheetFactory);
  const isPartnerUser = useSelector(getIsVanteriBlackSkinUser);
  // The answer alone: a report of some device must not draw all tabs anew.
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

/** As large as the navigator draws it for ordinary texts, and as it may be without hiding the tab. */
const BADGE_SIZE = 18;
const LARGEST_BADGE = 24;

function sizeBadge() {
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
  left: { opacity: 0 },
}));
