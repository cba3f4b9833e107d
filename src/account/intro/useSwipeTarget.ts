import { type MaterialTopTabNavigationProp, useTabAnimation } from '@react-navigation/material-top-tabs';
import { type ParamListBase, useIsFocused, useNavigation } from '@react-navigation/native';
import { useEffect } from 'react';
import { Animated } from 'react-native';

/**
 * Opens the next page as soon as the user lifts the finger after a swipe. By default, the pager waits until the pages
 * have stopped moving, a second later.
 */
export function useSwipeTarget(): void {
  const navigation = useNavigation<MaterialTopTabNavigationProp<ParamListBase>>();
  const { position } = useTabAnimation();
  const isFocused = useIsFocused();
  useEffect(() => {
    if (!isFocused) return;
    const { index, routeNames } = navigation.getState();
    const pagerPosition = new Animated.Value(index);
    let releasePosition: number | undefined;
    pagerPosition.addListener(({ value }) => {
      releasePosition ??= value;
      const target = value > releasePosition ? Math.ceil(value) : Math.floor(value);
      if (value !== releasePosition && target !== index) navigation.navigate(routeNames[target]!);
    });
    const stopTracking = () => pagerPosition.stopAnimation();
    const cleanups = [
      stopTracking,
      navigation.addListener('swipeStart', stopTracking),
      navigation.addListener('swipeEnd', () => {
        releasePosition = undefined;
        Animated.timing(pagerPosition, { toValue: position, duration: 0, useNativeDriver: false }).start();
      }),
    ];
    return () => {
      for (const cleanUp of cleanups) cleanUp();
    };
  }, [isFocused, navigation, position]);
}
