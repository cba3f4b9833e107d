import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { Text } from 'react-native';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { create } from 'zustand';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { RoomRoute } from '#/core/navigation/routes';
import { drawPage } from '#/platform/testing/drawPage';
import { readyScreen } from './lazyScreen';
import { screensOf } from './SlidingScreen';

// React renders a new screen in the background, and starts again whenever another part of the app changes. So a lamp that
// sends reports all the time could keep the new screen empty.
test('a new screen shows its content within two seconds, even if a lamp sends reports all the time', async () => {
  const Stack = createStackNavigator();
  drawPage(
    <NavigationContainer ref={navigationRef}>
      <Stack.Navigator>
        {screensOf(Stack.Screen, {
          [RoomRoute.DEVICES]: readyScreen(ListOfDevices),
          [RoomRoute.DEVICE_DETAILS]: readyScreen(DetailsOfLamp),
        })}
      </Stack.Navigator>
    </NavigationContainer>,
  );
  await expect.element(page.getByText('Reports of the lamp: 0')).toBeVisible();
  const lamp = setInterval(() => useReportCount.setState((count) => count + 1), 30);
  onTestFinished(() => clearInterval(lamp));

  navigate(RoomRoute.DEVICE_DETAILS, { entityId: 'lamp' });
  await expect.poll(() => document.body.textContent, { interval: 10 }).toContain('Details of the lamp');

  // Counts reports instead of seconds, because a busy computer delays both the screen and the reports.
  const REPORTS_IN_TWO_SECONDS = 60;
  expect(useReportCount.getState()).toBeLessThan(REPORTS_IN_TWO_SECONDS);
});

const useReportCount = create(() => 0);

const ListOfDevices = () => <Text>Reports of the lamp: {useReportCount()}</Text>;

/**
 * Takes 120 ms to render, so that several reports arrive in the meantime. Has 60 parts, because React can only be
 * interrupted between two parts.
 */
const DetailsOfLamp = () => (
  <>
    {Array.from({ length: 60 }, (_, index) => (
      <SlowPart key={index} />
    ))}
    <Text>Details of the lamp</Text>
  </>
);

function SlowPart() {
  const end = performance.now() + 2;
  while (performance.now() < end);
  return null;
}
