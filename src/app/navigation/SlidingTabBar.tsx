import { BottomTabBar, type BottomTabBarProps, useBottomTabBarHeight } from '@react-navigation/bottom-tabs';
import { getFocusedRouteNameFromRoute } from '@react-navigation/native';
import { type StackCardInterpolationProps, useCardAnimation } from '@react-navigation/stack';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import { create } from 'zustand';
import { DeviceSettingsRoute, RoomRoute, Route } from '#/core/navigation/routes';
import { isOpaqueColor, useScreenOptions } from '#/ui/navigation/useScreenOptions';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';

/** The space below the tabs in pixels, in addition to the phone's safe area. */
export const TAB_BAR_MARGIN = 8;

/** All screens that the first tab opens cover the tab bar, with a few exceptions. */
export const coversTabBar = (route?: string): boolean =>
  route !== DeviceSettingsRoute.LENGTH_DETECTION &&
  route !== DeviceSettingsRoute.MUSIC_SYNC_ADVANCE_SETTINGS &&
  [RoomRoute, DeviceSettingsRoute].some((routes) =>
    Object.values<string | undefined>(routes).includes(route),
  );

/** Leaves room for the tab bar at the bottom of a page, because the bar is rendered on top of all pages. */
export function PageAboveTabBar({ children }: { children: ReactNode }) {
  const height = useBottomTabBarHeight();
  // After a form has hidden the bar, the height is 0 for a moment, so the last known height is used.
  const lastHeight = useRef(height);
  if (height > 0) lastHeight.current = height;
  return (
    <View style={[styles.page, { paddingBottom: lastHeight.current + TAB_BAR_MARGIN }]}>{children}</View>
  );
}

/** The slide animations of all open pages with a `TabBarHolder`, in the order in which the pages were opened. */
const useCards = create<Record<number, StackCardInterpolationProps>>()(() => ({}));
let pages = 0;

/**
 * Makes the tab bar move with the page that renders this component, as if the bar were part of the page. In the first
 * tab, each page that doesn't cover the bar needs a `TabBarHolder`.
 */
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

/** The app's tab bar. In the first tab, it slides together with the newest page that has a `TabBarHolder`. */
export function SlidingTabBar(props: BottomTabBarProps) {
  const route = props.state.routes[props.state.index]!;
  const topCard = useCards((cards) => Object.values(cards).at(-1));
  const card = route.name === Route.DEVICES_GROUPS_ROOMS ? topCard : undefined;
  const isCovered = coversTabBar(getFocusedRouteNameFromRoute(route));
  const { cardStyleInterpolator } = useScreenOptions('screen');
  const [, { background }] = useTheme(defaultStyleSheetFactory);
  // Clips the bar from the right, as if the next page slid over it. The outer view moves left, and the inner view moves
  // right by the same distance, so that the bar itself stays where it is.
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
