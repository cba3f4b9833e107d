import { createStackNavigator } from '@react-navigation/stack';
import { useEffect } from 'react';
import { useSelector } from 'react-redux';
import { navigationRef } from '#/core/navigation/navigation';
import { Route } from '#/core/navigation/routes';
import { isAnyDeviceUpdating } from '#/devices/devicesSlice';
import { announceUpdates } from '#/firmware/updates/announceUpdates';
import { keepAwake } from '#/platform/keepAwake';
import { onLink } from '#/platform/startLink';
import { BackgroundImageContainer } from '#/ui/background/BackgroundImageContainer';
import { LeaveWhatIsGone } from '#/ui/navigation/LeaveWhatIsGone';
import { screensOf } from '#/ui/navigation/SlidingScreen';
import { useScreenOptions } from '#/ui/navigation/useScreenOptions';
import { ClosingShield } from './ClosingShield';
import { fetchScreensAhead } from './fetchScreensAhead';
import { findLinkedScreen } from './findLinkedScreen';
import { filterScreens, modalScreens, settingsScreens } from './screens';
import { TabNavigator } from './TabNavigator';

const Stack = createStackNavigator();

/** The app of a logged-in user: the tabs, and every screen that opens over them. */
export function RootNavigator() {
  const modal = useScreenOptions('modal');
  const screen = useScreenOptions('screen');
  const isUpdating = useSelector(isAnyDeviceUpdating);
  useEffect(() => (isUpdating ? keepAwake() : undefined), [isUpdating]);
  useEffect(() => onLink(openLinkedScreen), []);
  useEffect(fetchScreensAhead, []);
  useEffect(announceUpdates, []);

  return (
    <BackgroundImageContainer>
      <Stack.Navigator screenOptions={modal}>
        <Stack.Screen name={Route.TAB} component={TabNavigator} options={{ headerShown: false }} />
        {screensOf(Stack.Screen, modalScreens)}
        <Stack.Group screenOptions={screen}>{screensOf(Stack.Screen, filterScreens)}</Stack.Group>
        <Stack.Group screenOptions={screen}>{screensOf(Stack.Screen, settingsScreens)}</Stack.Group>
      </Stack.Navigator>
      <ClosingShield />
      <LeaveWhatIsGone />
    </BackgroundImageContainer>
  );
}

/** A screen that is open already takes the link's parameters; it never opens twice. */
function openLinkedScreen(link: string) {
  const screen = findLinkedScreen(link);
  if (screen) navigationRef.dispatch({ type: 'NAVIGATE', payload: { ...screen, pop: true } });
}
