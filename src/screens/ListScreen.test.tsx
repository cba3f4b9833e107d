/*
 * Checks the order in which a list row closes its screen and runs its action, for both routes that
 * can show the list.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, SettingRoute } from '#/core/navigation/routes';
import { ListScreen } from './ListScreen';

test.each([
  ['a form', ModalRoute.LIST],
  ['the settings', SettingRoute.LIST],
] as const)('the list of %s closes before the action of the chosen row runs', async (_, list) => {
  await showScreens(openTestControls(), { Home: null, [list]: <ListScreen /> });
  const onPress = vi.fn(getOpenScreen); // returns the screen that is open when the action runs
  // The mock records the screen name at the moment of the press, so a `goBack()` that came after
  // the action would return the list's route instead of `Home`.
  navigate(list, { header: { headline: 'Server' }, list: [{ label: 'test', onPress }] });

  await page.getByRole('button', { name: 'test' }).click();

  expect(onPress).toHaveReturnedWith('Home');
});
