import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { Text } from 'react-native';
import { expect, onTestFinished } from 'vitest';
import { page } from 'vitest/browser';
import { create } from 'zustand';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { RoomRoute } from '#/core/navigation/routes';
import { drawPage } from '#/platform/testing/drawPage';
import { readyScreen } from '../lazyScreen';
import { screensOf } from '../SlidingScreen';

const Stack = createStackNavigator();
const useReportCount = create(() => 0);

/** Opens a list with a lamp. Every report of the lamp changes the list. */
export async function openListOfDevices() {
  useReportCount.setState(0, true);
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

  return {
    /** Lets the lamp send a report every 30 ms, until the test ends. */
    startReports() {
      const lamp = setInterval(() => useReportCount.setState((count) => count + 1), 30);
      onTestFinished(() => clearInterval(lamp));
    },
    countReports: () => useReportCount.getState(),

    /** Opens a new screen with the details of the lamp, and waits for its content. */
    async openDetails() {
      navigate(RoomRoute.DEVICE_DETAILS, { entityId: 'lamp' });
      await expect.poll(() => document.body.textContent, { interval: 10 }).toContain('Details of the lamp');
    },
  };
}

function ListOfDevices() {
  return <Text>Reports of the lamp: {useReportCount()}</Text>;
}

/**
 * Takes 120 ms to render, so that several reports arrive in the meantime. Has 60 parts, because React can only be
 * interrupted between two parts.
 */
function DetailsOfLamp() {
  return (
    <>
      {Array.from({ length: 60 }, (_, index) => (
        <SlowPart key={index} />
      ))}
      <Text>Details of the lamp</Text>
    </>
  );
}

function SlowPart() {
  const end = performance.now() + 2;
  while (performance.now() < end);
  return null;
}
