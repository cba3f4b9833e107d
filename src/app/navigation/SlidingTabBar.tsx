import { BottomTabBar, type BottomTabBarProps, useBottomTabBarHeight } from '@react-navigation/bottom-tabs';
import { getFocusedRouteNameFromRoute } from '@react-navigation/native';
import { type StackCardInterpolationProps, useCardAnimation } from '@react-navigation/stack';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import { create } from 'zustand';
import { DeviceSettingsRoute, RoomRoute, Route } from '#/core/navigation/routes';
import { isOpaqueColor, useScreenOptions } from '#/ui/navigation/useScreenOptions';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';

/** Below the tabs, besides what the phone itself keeps free. */
export const TAB_BAR_MARGIN = 8;

/** What the first tab opens covers the tab bar, but for a few screens. */
export const coversTabBar = (route?: string): boolean =>
  route !== DeviceSettingsRoute.LENGTH_DETECTION &&
  route !== DeviceSettingsRoute.MUSIC_SYNC_ADVANCE_SETTINGS &&
  [RoomRoute, DeviceSettingsRoute].some((routes) =>
    Object.values<string | undefined>(routes).includes(route),
  );

/** Ends a page where the tab bar begins, which lies over all of them. */
export function PageAboveTabBar({ children }: { children: ReactNode }) {
  const height = useBottomTabBarHeight();
  // A form that hides the bar leaves it without a height until a moment after both are back.
  const lastHeight = useRef(height);
  if (height > 0) lastHeight.current = height;
  return (
    <View style={[styles.page, { paddingBottom: lastHeight.current + TAB_BAR_MARGIN }]}>{children}</View>
  );
}

/** How the open pages of the first tab that show the bar move, by the order in which they were opened. */
const useCards = create<Record<number, StackCardInterpolationProps>>()(() => ({}));
let pages = 0;

/** Belongs into a page of the first tab that shows the bar. The bar then seems to lie on that page. */
export function TabBarHolder() {
  const [page] = useState(() => ++pages);
  const card = useCardAnimation();
  useLayoutEffect(() => {
    useCards.setState({ [page]: card });
  }, [page, card]);
  useLayoutEffect(
    () => () => {
      const { [page]: _closed, ...others } = useCards.getState();
      useCards.setState(others, true);
    },
    [page],
  );
  return null;
}

/** The one tab bar: it comes and goes with the page that holds it, and the next page slides over both. */
export function SlidingTabBar(props: BottomTabBarProps) {
  const route = props.state.routes[props.state.index]!;
  const topCard = useCards((cards) => Object.values(cards).at(-1));
  const card = route.name === Route.DEVICES_GROUPS_ROOMS ? topCard : undefined;
  const isCovered = coversTabBar(getFocusedRouteNameFromRoute(route));
  const { cardStyleInterpolator } = useScreenOptions('screen');
  const [, { background }] = useTheme(defaultStyleSheetFactory);
  // A window that the next page closes from the right, while what it shows stands still.
  const shift = (distance: number) =>
    card?.next &&
    isOpaqueColor(background) && {
      transform: [
        { translateX: card.next.progress.interpolate({ inputRange: [0, 1], outputRange: [0, distance] }) },
      ],
    };
  const width = card?.layouts.screen.width ?? 0;
  return (
    <Animated.View {...{ inert: isCovered }} aria-hidden={isCovered} style={[styles.window, shift(-width)]}>
      <Animated.View style={shift(width)}>
        <Animated.View style={card && cardStyleInterpolator?.(card).cardStyle}>
          <BottomTabBar {...props} />
        </Animated.View>
      </Animated.View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  window: { position: 'absolute', left: 0, right: 0, bottom: 0, overflow: 'hidden' },
});
