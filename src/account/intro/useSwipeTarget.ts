import { type MaterialTopTabNavigationProp, useTabAnimation } from '@react-navigation/material-top-tabs';
import { type ParamListBase, useIsFocused, useNavigation } from '@react-navigation/native';
import { useEffect } from 'react';
import { Animated } from 'react-native';

/**
 * The pager opens a page once it has come to rest, a second after the swipe. This opens it as soon as the
 * finger has let go and the pages move on by themselves.
 */
export function useSwipeTarget(): void {
  const navigation = useNavigation<MaterialTopTabNavigationProp<ParamListBase>>();
  const { position } = useTabAnimation();
  const isFocused = useIsFocused();
  useEffect(() => {
    if (!isFocused) return;
    const { index, routeNames } = navigation.getState();
    const place = new Animated.Value(index);
    let letGoAt: number | undefined;
    place.addListener(({ value }) => {
      letGoAt ??= value;
      const target = value > letGoAt ? Math.ceil(value) : Math.floor(value);
      if (value !== letGoAt && target !== index) navigation.navigate(routeNames[target]!);
    });
    const rest = () => place.stopAnimation();
    const endings = [
      rest,
      navigation.addListener('swipeStart', rest),
      navigation.addListener('swipeEnd', () => {
        letGoAt = undefined;
        Animated.timing(place, { toValue: position, duration: 0, useNativeDriver: false }).start();
      }),
    ];
    return () => {
      for (const end of endings) end();
    };
  }, [isFocused, navigation, position]);
}
