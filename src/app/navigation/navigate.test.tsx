import { useEffect, useState } from 'react';
import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route, SettingRoute } from '#/core/navigation/routes';
import { readyScreen } from '#/ui/navigation/lazyScreen';
import { modalScreens } from './testing/fewScreens';
import { loggedIn, startNavigation, untilTabsReady } from './testing/startNavigation';

// In place of the real screens, there are a few simple ones, which only show their name.
vi.mock('./screens', () => import('./testing/fewScreens'));

test('calling `navigate` before the app has any screens doesn’t break later calls', async () => {
  navigate(Route.SETTING);
  startNavigation(loggedIn);
  await untilTabsReady();

  navigate(SettingRoute.ALEXA);

  await expect.element(page.getByText('SettingAlexa')).toBeVisible();
});

test('the heading of a new screen gets the focus, even if it appears a second later', async () => {
  modalScreens[ModalRoute.ONBOARDING] = readyScreen(ScreenWithLateHeading);
  startNavigation(loggedIn);
  await untilTabsReady();

  navigate(ModalRoute.ONBOARDING);

  await expect.poll(() => document.activeElement?.textContent).toBe('Late heading');
});

/** Is empty for as long as a slow phone needs to render a large screen. */
function ScreenWithLateHeading() {
  const [isRendered, setIsRendered] = useState(false);
  useEffect(() => {
    const timer = setTimeout(setIsRendered, 1000, true);
    return () => clearTimeout(timer);
  }, []);
  return isRendered && <Text role="heading">Late heading</Text>;
}
