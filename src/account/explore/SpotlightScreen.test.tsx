import { createBottomTabNavigator } from '@react-navigation/bottom-tabs';
import { NavigationContainer } from '@react-navigation/native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { appActions, getConfig, getSpotlightVersion } from '#/core/appSlice';
import { dispatch, getState } from '#/core/store/storeAccess';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { ExploreNavigator } from './ExploreNavigator';

const Tab = createBottomTabNavigator();
const Home = () => null;
const seen = () => getSpotlightVersion(getState());
const publish = (currentSpotlightVersion: number) =>
  dispatch(appActions.setConfig({ ...getConfig(getState()), currentSpotlightVersion }));

test('news count as seen while the tab is open, not while it lies behind another one', async () => {
  renderInKit(
    <NavigationContainer>
      <Tab.Navigator screenOptions={{ headerShown: false }}>
        <Tab.Screen name="Home" component={Home} />
        <Tab.Screen name="News" component={ExploreNavigator} />
      </Tab.Navigator>
    </NavigationContainer>,
  );
  await page.getByRole('tab', { name: 'News' }).click();
  await expect.poll(seen).toBe(1);
  publish(3);
  await expect.poll(seen).toBe(3);
  await page.getByRole('tab', { name: 'Home' }).click();
  publish(2);
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(seen()).toBe(3);
  await page.getByRole('tab', { name: 'News' }).click();
  await expect.poll(seen).toBe(2);
});
