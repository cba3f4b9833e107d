import { Pressable, Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { readyScreen } from '#/ui/navigation/lazyScreen';
import { modalScreens } from './testing/fewScreens';
import { openTabs } from './testing/startNavigation';

vi.mock('./screens', () => import('./testing/fewScreens'));

test('a double tap that closes a screen doesn’t select the tab behind it', async () => {
  modalScreens[ModalRoute.ADD_TIMER] = readyScreen(ClosingScreen);
  await openTabs();
  const settingsTab = page.getByRole('tab', { name: 'Settings' });
  const { x, y } = settingsTab.element().getBoundingClientRect();
  // Taps whatever is in front at the place of the tab. `settingsTab.click()` would wait until that is the tab.
  const tap = () => (document.elementFromPoint(x + 10, y + 10) as HTMLElement).click();
  navigate(ModalRoute.ADD_TIMER);
  const screen = page.getByText('Tap to close');
  await expect.element(screen).toBeVisible();

  tap();
  await vi.waitFor(() => expect(screen.query()).toBeNull(), { interval: 10 }); // A double tap is quick.
  tap();

  await settingsTab.hover(); // waits until the tab can be tapped again
  await expect.element(settingsTab).toHaveAttribute('aria-selected', 'false');
});

/** Covers the tabs, and closes wherever it is tapped. */
function ClosingScreen() {
  return (
    <Pressable style={{ flex: 1 }} onPress={() => navigationRef.goBack()}>
      <Text>Tap to close</Text>
    </Pressable>
  );
}
