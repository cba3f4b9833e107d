import { createStackNavigator } from '@react-navigation/stack';
import { SettingRoute } from '#/core/navigation/routes';
import { useScreenOptions } from '#/ui/navigation/useScreenOptions';
import { SettingScreen } from './SettingScreen';

const Stack = createStackNavigator();

/** The settings tab. All other settings screens open over the tabs. */
export const SettingNavigator = () => (
  <Stack.Navigator screenOptions={useScreenOptions('screen', { headerShown: false })}>
    <Stack.Screen name={SettingRoute.SETTING} component={SettingScreen} />
  </Stack.Navigator>
);
