import Toast from 'react-native-toast-message';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { CUSTOM_TOAST_VARIANTS } from '#/ui/alerts/toastVariants';
import { loggedIn, startNavigation, untilTabsReady } from './testing/startNavigation';

// In place of the real screens, there are a few simple ones, which only show their name.
vi.mock('./screens', () => import('./testing/fewScreens'));

const firstTab = page.getByText('First tab');

beforeEach(async () => {
  startNavigation(loggedIn);
  await untilTabsReady();
});

test('a tab that the user has left is invisible and out of reach', async () => {
  await page.getByRole('tab', { name: 'Settings' }).click();
  await expect.element(page.getByText('Settings tab')).toBeVisible();

  const unreachable = firstTab.element().closest('[inert]');
  expect(unreachable).not.toBeNull();
  expect(getComputedStyle(unreachable!).opacity).toBe('0');
});

test('a click on a tab counts even if the mouse moves', async () => {
  const tab = page.getByRole('tab', { name: 'Settings' });

  await userEvent.dragAndDrop(tab, tab, {
    sourcePosition: { x: 10, y: 10 },
    targetPosition: { x: 30, y: 10 },
    steps: 4,
  });

  await expect.element(tab).toHaveAttribute('aria-selected', 'true');
});

test('a toast appears in the lower half of the screen, above the tabs', async () => {
  Toast.show({ type: CUSTOM_TOAST_VARIANTS.SUCCESS, text1: 'Connected to device', autoHide: false });
  onTestFinished(() => Toast.hide());

  const getTabs = () => page.getByRole('tablist').element().getBoundingClientRect();
  const getToast = () => page.getByRole('alert').element().getBoundingClientRect();
  await vi.waitFor(() => expect(getToast().bottom).toBeLessThan(getTabs().top));
  expect(getToast().top).toBeGreaterThan(window.innerHeight / 2);
});

test('a double tap on a button that closes a screen does not select the tab behind it', async () => {
  const tab = page.getByRole('tab', { name: 'Settings' }).element();
  navigate(ModalRoute.ERROR, { error: 'E3', localDeviceId: 'lamp-1' });
  await expect.element(page.getByText('ModalError')).toBeVisible();

  navigationRef.goBack(); // as the first tap on the button does
  await untilGone(page.getByText('ModalError').element());
  // The second tap hits something invisible, which covers the tab for a moment after the screen has closed.
  findFrontElementAt(tab).click();

  const isTabCovered = () => !tab.contains(findFrontElementAt(tab));
  await expect.poll(isTabCovered, { message: 'The tab is still covered' }).toBe(false);
  await expect.element(tab).toHaveAttribute('aria-selected', 'false');
});

/** Returns what a tap at the place of this element would hit. Something else may cover the element. */
function findFrontElementAt(element: Element): HTMLElement {
  const { x, y } = element.getBoundingClientRect();
  return document.elementFromPoint(x + 10, y + 10) as HTMLElement;
}

/** Resolves at the moment when an element disappears. Polling could notice that too late. */
const untilGone = (element: Element): Promise<void> =>
  new Promise((resolve) => {
    const observer = new MutationObserver(() => {
      if (element.isConnected) return;
      observer.disconnect();
      resolve();
    });
    observer.observe(document.body, { childList: true, subtree: true });
  });
