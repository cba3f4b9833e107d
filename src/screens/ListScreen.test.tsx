import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, SettingRoute } from '#/core/navigation/routes';
import { ListScreen } from './ListScreen';

const Below = () => null;

test.each([ModalRoute.LIST, SettingRoute.LIST] as const)(
  '%s closes before the action of a picked row runs',
  async (list) => {
    openTestControls().show(<TestScreens screens={{ below: Below, [list]: ListScreen }} />);
    await expect.poll(() => navigationRef.isReady()).toBe(true);
    const routes: (string | undefined)[] = [];
    const onPress = () => routes.push(navigationRef.getCurrentRoute()?.name);
    navigate(list, { header: { headline: 'Server' }, list: [{ label: 'test', onPress }] });
    await page.getByRole('button', { name: 'test' }).click();
    expect(routes).toEqual(['below']);
  },
);
