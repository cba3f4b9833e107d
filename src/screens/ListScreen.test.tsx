import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/showScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, SettingRoute } from '#/core/navigation/routes';
import { ListScreen } from './ListScreen';

const Below = () => null;

test.each([
  ['a form', ModalRoute.LIST],
  ['the settings', SettingRoute.LIST],
] as const)('the list of %s closes before the action of the chosen row runs', async (_, list) => {
  openTestControls().show(<TestScreens screens={{ below: Below, [list]: ListScreen }} />);
  await expect.poll(() => navigationRef.isReady()).toBe(true);
  let screenDuringAction: string | undefined;
  const onPress = () => {
    screenDuringAction = navigationRef.getCurrentRoute()?.name;
  };
  navigate(list, { header: { headline: 'Server' }, list: [{ label: 'test', onPress }] });

  await page.getByRole('button', { name: 'test' }).click();

  expect(screenDuringAction).toBe('below');
});
