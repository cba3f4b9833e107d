import Toast from 'react-native-toast-message';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { CUSTOM_TOAST_VARIANTS } from '#/ui/alerts/toastVariants';
import { openTabs } from './testing/startNavigation';

vi.mock('./screens', () => import('./testing/fewScreens'));

const settingsTab = page.getByRole('tab', { name: 'Settings' });

beforeEach(openTabs);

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
