import { Pressable, StyleSheet, View } from 'react-native';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { startBackKey } from '#/platform/backKey';
import { freezeTouchTime, tap } from '#/platform/testing/touch';
import { Button } from '#/ui/Button';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { MenuProvider } from './MenuProvider';
import { useMenu } from './useMenu';

const navigate = vi.hoisted(() => vi.fn());
vi.mock('#/core/navigation/navigation', () => ({ navigate }));

const { ADD_ROOM, ADD_DEVICE_GROUP, ADD_TIMER } = ModalRoute;
registerScreens({ [ADD_ROOM]: true, [ADD_DEVICE_GROUP]: true, [ADD_TIMER]: true });

describe('the menu', () => {
  const onPressBehind = vi.fn();
  const openFromHome = page.getByRole('button', { name: 'Open from home' });
  const openFromSchedules = page.getByRole('button', { name: 'Open from schedules' });
  const createRoom = page.getByRole('button', { name: 'Create room' });
  const createTimer = page.getByRole('button', { name: 'Create timer' });

  beforeEach(() => {
    vi.clearAllMocks();
    renderInKit(
      <MenuProvider>
        <Pressable accessibilityLabel="Behind" onPress={onPressBehind} style={StyleSheet.absoluteFill} />
        <View style={{ marginTop: 400 }}>
          <OpenButton text="Open from home" route={Route.DEVICE_GROUP_ROOM} />
          <OpenButton text="Open from schedules" route={Route.AUTOMATION_ROUTINE_TIMER} />
        </View>
      </MenuProvider>,
    );
  });

  it('offers what can be created on the current screen, if the app has a screen for it', async () => {
    const entries = page.getByRole('button', { name: /^(Create|Add)/ });

    await openFromSchedules.click();

    await expect.element(createTimer).toBeVisible();
    expect(entries.elements()).toHaveLength(1); // the app has no screens for routines and automations here
  });

  it('closes with the back key', async () => {
    onTestFinished(startBackKey());
    await openFromSchedules.click();
    await expect.element(createTimer).toBeVisible();

    await userEvent.keyboard('{Escape}');

    await expect.element(createTimer).not.toBeInTheDocument();
  });

  it('opens the screen for the pressed entry, and closes', async () => {
    await openFromHome.click();
    await expect.element(page.getByRole('button', { name: 'Create device group' })).toBeVisible();

    await createRoom.click();

    await expect.poll(() => navigate.mock.calls).toEqual([[ADD_ROOM]]);
    await expect.element(createRoom).not.toBeInTheDocument();
  });

  it.each([
    [
      'on an entry',
      { leaveMenu: (entry: DOMRect) => tap(entry.x + 20, entry.y + 20), openedScreens: [[ADD_ROOM]] },
    ],
    ['next to the menu', { leaveMenu: () => tap(20, 20), openedScreens: [] }],
    [
      'next to the menu, followed by another one',
      { leaveMenu: () => tap(20, 20).then(() => tap(20, 20)), openedScreens: [] },
    ],
  ])('closes with a tap %s, without pressing what is behind it', async (_, { leaveMenu, openedScreens }) => {
    await openFromHome.click();
    await expect.element(createRoom).toBeVisible();
    freezeTouchTime();

    await leaveMenu(createRoom.element().getBoundingClientRect());

    await expect.element(createRoom).not.toBeInTheDocument();
    expect(navigate.mock.calls).toEqual(openedScreens);
    expect(onPressBehind).not.toHaveBeenCalled();
  });
});

function OpenButton({ text, route }: { text: string; route: string }) {
  const { show } = useMenu();
  return <Button text={text} onPress={() => show(route)} />;
}
