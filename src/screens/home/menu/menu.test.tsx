import { Pressable, StyleSheet, View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { startBackKey } from '#/platform/backKey';
import { freezeTouchTime, tap } from '#/platform/testing/touch';
import { Button } from '#/ui/Button';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { MenuProvider } from './MenuProvider';
import { getMenuEntries } from './menuEntries';
import { useMenu } from './useMenu';

const navigate = vi.hoisted(() => vi.fn());
vi.mock('#/core/navigation/navigation', () => ({ navigate }));

const Opener = ({ from }: { from: string }) => {
  const { show } = useMenu();
  return <Button text={from} onPress={() => show(from)} />;
};

const below = vi.fn();
const show = () =>
  renderInKit(
    <MenuProvider>
      <Pressable accessibilityLabel="Below" onPress={below} style={StyleSheet.absoluteFill} />
      <View style={{ marginTop: 400 }}>
        <Opener from={Route.DEVICE_GROUP_ROOM} />
        <Opener from={Route.AUTOMATION_ROUTINE_TIMER} />
      </View>
    </MenuProvider>,
  );

test('offers what can be created on the current screen, if the app has the screens for it', async () => {
  expect(getMenuEntries(Route.DEVICE_GROUP_ROOM)).toEqual([]);
  const { ADD_ROOM, ADD_DEVICE_GROUP, ADD_TIMER } = ModalRoute;
  registerScreens({ [ADD_ROOM]: 1, [ADD_DEVICE_GROUP]: 1, [ADD_TIMER]: 1 });
  show();

  await page.getByRole('button', { name: Route.AUTOMATION_ROUTINE_TIMER }).click();
  await expect.element(page.getByRole('button', { name: 'Create timer' })).toBeVisible();
  expect(page.getByRole('button', { name: /^(Create|Add)/ }).elements()).toHaveLength(1);
  const stopBackKey = startBackKey();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('button', { name: 'Create timer' })).not.toBeInTheDocument();
  stopBackKey();

  await page.getByRole('button', { name: Route.DEVICE_GROUP_ROOM }).click();
  await expect.element(page.getByRole('button', { name: 'Create device group' })).toBeVisible();
  await page.getByRole('button', { name: 'Create room' }).click();
  await expect.poll(() => navigate.mock.calls).toEqual([[ADD_ROOM]]);
  await expect.element(page.getByRole('button', { name: 'Create room' })).not.toBeInTheDocument();
});

/** Ways to leave the open menu, and how many screens they open. The functions get the position of the menu's entry. */
const ways: [string, (entry: DOMRect) => Promise<void>, number][] = [
  ['opens a screen from the menu', ({ x, y }) => tap(x + 20, y + 20), 1],
  ['closes the menu with a tap next to it', () => tap(20, 20), 0],
  ['closes the menu with two quick taps', () => tap(20, 20).then(() => tap(20, 20)), 0],
];
test.each(ways)('a finger that %s does not press what is behind it', async (_, leave, opened) => {
  registerScreens({ [ModalRoute.ADD_ROOM]: 1 });
  show();
  await page.getByRole('button', { name: Route.DEVICE_GROUP_ROOM }).click();
  const entry = page.getByRole('button', { name: 'Create room' });
  await expect.element(entry).toBeVisible();
  navigate.mockClear();
  freezeTouchTime();
  await leave(entry.element().getBoundingClientRect());
  await expect.element(entry).not.toBeInTheDocument();
  expect(navigate).toHaveBeenCalledTimes(opened);
  expect(below).not.toHaveBeenCalled();
});
