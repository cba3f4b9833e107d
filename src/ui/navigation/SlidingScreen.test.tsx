import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { Text } from 'react-native';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { RoomRoute } from '#/core/navigation/routes';
import { drawPage, redraw } from '#/platform/testing/drawPage';
import { readyScreen } from './lazyScreen';
import { screensOf } from './SlidingScreen';

const Stack = createStackNavigator();

test('frequent reports from a device don’t keep a new screen empty for seconds', async () => {
  drawPage(
    <NavigationContainer ref={navigationRef}>
      <Stack.Navigator>
        {screensOf(Stack.Screen, {
          [RoomRoute.DEVICES]: readyScreen(FirstScreen),
          [RoomRoute.DEVICE_DETAILS]: readyScreen(SlowScreen),
        })}
      </Stack.Navigator>
    </NavigationContainer>,
  );
  await expect.element(page.getByText('First screen')).toBeVisible();

  let reports = 0;
  const device = setInterval(() => {
    reports++;
    redraw(); // React renders the new screen in the background, and has to start again after this
  }, 30);
  onTestFinished(() => clearInterval(device));
  navigate(RoomRoute.DEVICE_DETAILS, { entityId: 'lamp' });
  await expect.poll(() => document.body.textContent, { interval: 10 }).toContain('Slow screen');

  // Counts reports instead of seconds, because a busy computer delays both the screen and the reports.
  const REPORTS_IN_TWO_SECONDS = 60;
  expect(reports).toBeLessThan(REPORTS_IN_TWO_SECONDS);
});

function FirstScreen() {
  return <Text>First screen</Text>;
}

/** Takes 120 ms to render. Has 60 parts, because React can only be interrupted between two parts. */
function SlowScreen() {
  return (
    <>
      {Array.from({ length: 60 }, (_, index) => (
        <SlowPart key={index} />
      ))}
      <Text>Slow screen</Text>
    </>
  );
}

function SlowPart() {
  const end = performance.now() + 2; // milliseconds
  while (performance.now() < end);
  return null;
}
