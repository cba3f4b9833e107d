import { createStackNavigator } from '@react-navigation/stack';
import { useScreenOptions } from '#/ui/navigation/useScreenOptions';
import { SpotlightScreen } from './SpotlightScreen';

const ExploreRoute = { SPOTLIGHT: 'Spotlight' } as const;

const Stack = createStackNavigator();

/** The tab with the maker's news. */
export const ExploreNavigator = () => (
  <Stack.Navigator screenOptions={useScreenOptions('screen', { headerShown: false })}>
    <Stack.Screen name={ExploreRoute.SPOTLIGHT} component={SpotlightScreen} />
  </Stack.Navigator>
);
