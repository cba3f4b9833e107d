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
const seenVersion = () => getSpotlightVersion(getState());
/** Makes the cloud offer this version of the news. */
const publish = (currentSpotlightVersion: number) =>
  dispatch(appActions.setConfig({ ...getConfig(getState()), currentSpotlightVersion }));

test('news counts as seen only while its tab is open', async () => {
  renderInKit(
    <NavigationContainer>
      <Tab.Navigator screenOptions={{ headerShown: false }}>
        <Tab.Screen name="Home" component={Home} />
        <Tab.Screen name="News" component={ExploreNavigator} />
      </Tab.Navigator>
    </NavigationContainer>,
  );

  await page.getByRole('tab', { name: 'News' }).click();
  await expect.poll(seenVersion).toBe(1);
  publish(3);
  await expect.poll(seenVersion).toBe(3);

  await page.getByRole('tab', { name: 'Home' }).click();
  publish(2); // the cloud may also return to older news
  await new Promise((resolve) => setTimeout(resolve, 200)); // enough for a wrong update
  expect(seenVersion()).toBe(3);

  await page.getByRole('tab', { name: 'News' }).click();
  await expect.poll(seenVersion).toBe(2);
});
