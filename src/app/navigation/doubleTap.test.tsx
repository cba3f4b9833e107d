import { Pressable, Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { readyScreen } from '#/ui/navigation/lazyScreen';
import { doubleTapAt } from './testing/doubleTap';
import { modalScreens } from './testing/fewScreens';
import { loggedIn, startNavigation, untilTabsReady } from './testing/startNavigation';

vi.mock('./screens', () => import('./testing/fewScreens'));

/** A screen in front of the tabs, which closes wherever it is tapped. */
const ClosingScreen = () => (
  <Pressable style={{ flex: 1 }} onPress={() => navigationRef.goBack()}>
    <Text>Tap to close</Text>
  </Pressable>
);

test('a double tap that closes a screen doesn’t select the tab behind it', async () => {
  modalScreens[ModalRoute.ADD_TIMER] = readyScreen(ClosingScreen);
  startNavigation(loggedIn);
  await untilTabsReady();
  const settingsTab = page.getByRole('tab', { name: 'Settings' });
  const areaOfTab = settingsTab.element().getBoundingClientRect();

  navigate(ModalRoute.ADD_TIMER);
  await expect.element(page.getByText('Tap to close')).toBeVisible();
  await doubleTapAt(areaOfTab);

  await settingsTab.hover(); // waits until the tab can be tapped again
  await expect.element(settingsTab).toHaveAttribute('aria-selected', 'false');
});
