import { Pressable, Text } from 'react-native';
import Toast from 'react-native-toast-message';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { CUSTOM_TOAST_VARIANTS } from '#/ui/alerts/toastVariants';
import { readyScreen } from '#/ui/navigation/lazyScreen';
import { modalScreens } from './testing/fewScreens';
import { loggedIn, startNavigation, untilTabsReady } from './testing/startNavigation';

// In place of the real screens, there are a few simple ones, which only show their name.
vi.mock('./screens', () => import('./testing/fewScreens'));
modalScreens[ModalRoute.ADD_TIMER] = readyScreen(ClosingScreen);

const settingsTab = page.getByRole('tab', { name: 'Settings' });

beforeEach(async () => {
  startNavigation(loggedIn);
  await untilTabsReady();
});

test('a tab that the user has left is invisible and out of reach', async () => {
  await settingsTab.click();
  await expect.element(page.getByText('Settings tab')).toBeVisible();

  // The browser ignores clicks and keys in an element with the attribute `inert`.
  const unreachable = page.getByText('First tab').element().closest('[inert]');
  expect(unreachable).not.toBeNull();
  expect(getComputedStyle(unreachable!).opacity).toBe('0');
});

test('a click on a tab counts even if the mouse moves', async () => {
  await userEvent.dragAndDrop(settingsTab, settingsTab, {
    sourcePosition: { x: 10, y: 10 },
    targetPosition: { x: 30, y: 10 },
    steps: 4,
  });

  await expect.element(settingsTab).toHaveAttribute('aria-selected', 'true');
});

test('a toast appears in the lower half of the screen, above the tabs', async () => {
  Toast.show({ type: CUSTOM_TOAST_VARIANTS.SUCCESS, text1: 'Connected to device', autoHide: false });
  onTestFinished(() => Toast.hide());

  const getTabs = () => page.getByRole('tablist').element().getBoundingClientRect();
  const getToast = () => page.getByRole('alert').element().getBoundingClientRect();
  await vi.waitFor(() => expect(getToast().bottom).toBeLessThan(getTabs().top));
  expect(getToast().top).toBeGreaterThan(window.innerHeight / 2);
});

test('a double tap that closes a screen doesn’t select the tab behind it', async () => {
  const { x, y } = settingsTab.element().getBoundingClientRect();
  const tap = () => (document.elementFromPoint(x + 10, y + 10) as HTMLElement).click();
  navigate(ModalRoute.ADD_TIMER);
  const screen = page.getByText('Tap to close');
  await expect.element(screen).toBeVisible();
  const closed = untilRemoved(screen.element());

  tap();
  await closed;
  tap();

  await settingsTab.hover(); // waits until the tab can be tapped again
  await expect.element(settingsTab).toHaveAttribute('aria-selected', 'false');
});

/** A screen in front of the tabs, which closes wherever it is tapped. */
function ClosingScreen() {
  return (
    <Pressable style={{ flex: 1 }} onPress={() => navigationRef.goBack()}>
      <Text>Tap to close</Text>
    </Pressable>
  );
}

/** Resolves as soon as the element has disappeared. Polling would notice that too late for a double tap. */
function untilRemoved(element: Element): Promise<void> {
  return new Promise((resolve) => {
    const observer = new MutationObserver(() => {
      if (element.isConnected) return;
      observer.disconnect();
      resolve();
    });
    observer.observe(document.body, { childList: true, subtree: true });
  });
}
