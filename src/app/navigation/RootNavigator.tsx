import { createStackNavigator } from '@react-navigation/stack';
import { useEffect } from 'react';
import { useSelector } from 'react-redux';
import { navigationRef } from '#/core/navigation/navigation';
import { Route } from '#/core/navigation/routes';
import { isAnyDeviceUpdating } from '#/devices/devicesSlice';
import { announceUpdates } from '#/firmware/updates/announceUpdates';
import { onDeepLink } from '#/platform/deepLink';
import { keepAwake } from '#/platform/keepAwake';
import { BackgroundImageContainer } from '#/ui/background/BackgroundImageContainer';
import { CloseWhenRemoved } from '#/ui/navigation/CloseWhenRemoved';
import { screensOf } from '#/ui/navigation/SlidingScreen';
import { useScreenOptions } from '#/ui/navigation/useScreenOptions';
import { DoubleTapBlocker } from './DoubleTapBlocker';
import { findLinkedScreen } from './findLinkedScreen';
import { preloadScreens } from './preloadScreens';
import { filterScreens, modalScreens, settingsScreens } from './screens';
import { TabNavigator } from './TabNavigator';

const Stack = createStackNavigator();

/** The app of a logged-in user: the tabs, and every screen that opens over them. */
export function RootNavigator() {
  const modal = useScreenOptions('modal');
  const screen = useScreenOptions('screen');
  const isUpdating = useSelector(isAnyDeviceUpdating);
  useEffect(() => (isUpdating ? keepAwake() : undefined), [isUpdating]);
  useEffect(() => onDeepLink(openLinkedScreen), []);
  useEffect(preloadScreens, []);
  useEffect(announceUpdates, []);

  return (
    <BackgroundImageContainer>
      <Stack.Navigator screenOptions={modal}>
        <Stack.Screen name={Route.TAB} component={TabNavigator} options={{ headerShown: false }} />
        {screensOf(Stack.Screen, modalScreens)}
        <Stack.Group screenOptions={screen}>{screensOf(Stack.Screen, filterScreens)}</Stack.Group>
        <Stack.Group screenOptions={screen}>{screensOf(Stack.Screen, settingsScreens)}</Stack.Group>
      </Stack.Navigator>
      <DoubleTapBlocker />
      <CloseWhenRemoved />
    </BackgroundImageContainer>
  );
}

/** If the linked screen is already open, it only gets the link's parameters. */
function openLinkedScreen(link: string) {
  const screen = findLinkedScreen(link);
  if (screen) navigationRef.dispatch({ type: 'NAVIGATE', payload: { ...screen, pop: true } });
}
