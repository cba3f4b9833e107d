import { useRoute } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { Pressable, Text } from 'react-native';
import { navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, Route, SettingRoute } from '#/core/navigation/routes';
import { readyScreen } from '#/ui/navigation/lazyScreen';

/*
 * A few simple screens for tests of the navigation, which replace the real ones in `screens.ts`:
 *
 *     vi.mock('./screens', () => import('./testing/simpleScreens'));
 */

/** Shows its name and parameters. */
function ScreenWithParams() {
  const { name, params } = useRoute();
  return <Text>{`${name} ${JSON.stringify(params)}`}</Text>;
}

/** Is empty for as long as a slow phone needs to render a large screen. */
function ScreenWithLateHeading() {
  const [isRendered, setIsRendered] = useState(false);
  useEffect(() => {
    const timer = setTimeout(setIsRendered, 1000, true);
    return () => clearTimeout(timer);
  }, []);
  return isRendered && <Text role="heading">Late heading</Text>;
}

/** Covers the tabs, and closes wherever it is tapped. */
function ClosingScreen() {
  return (
    <Pressable style={{ flex: 1 }} onPress={() => navigationRef.goBack()}>
      <Text>Tap to close</Text>
    </Pressable>
  );
}

export const tabScreens = {
  [Route.DEVICES_GROUPS_ROOMS]: readyScreen(() => <Text>First tab</Text>),
  [Route.SETTING]: readyScreen(() => <Text>Settings tab</Text>),
};
export const modalScreens = {
  [ModalRoute.ERROR]: readyScreen(ScreenWithParams),
  [ModalRoute.ONBOARDING]: readyScreen(ScreenWithLateHeading),
  [ModalRoute.ADD_TIMER]: readyScreen(ClosingScreen),
};
export const settingsScreens = { [SettingRoute.ALEXA]: readyScreen(ScreenWithParams) };
export const filterScreens = {};
