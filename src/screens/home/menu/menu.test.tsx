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
// The app has no screens for routines and automations here, so the menu can't offer them.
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
    expect(entries.elements()).toHaveLength(1);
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

  // The browser sends a click to whatever is under the finger when it is lifted. The menu may have closed by then.
  describe('closes without a press on what is behind it', () => {
    beforeEach(async () => {
      await openFromHome.click();
      await expect.element(createRoom).toBeVisible();
      freezeTouchTime(); // makes two taps a double tap, even on a busy machine
    });

    it('after a tap on an entry', async () => {
      const { x, y } = createRoom.element().getBoundingClientRect();

      await tap(x + 20, y + 20);

      await expect.element(createRoom).not.toBeInTheDocument();
      expect(navigate.mock.calls).toEqual([[ADD_ROOM]]);
      expect(onPressBehind).not.toHaveBeenCalled();
    });

    it.each([
      ['one tap', 1],
      ['two quick taps', 2],
    ])('after %s next to the menu', async (_, taps) => {
      for (let count = 0; count < taps; count++) await tap(20, 20);

      await expect.element(createRoom).not.toBeInTheDocument();
      expect(navigate).not.toHaveBeenCalled();
      expect(onPressBehind).not.toHaveBeenCalled();
    });
  });
});

function OpenButton({ text, route }: { text: string; route: string }) {
  const { show } = useMenu();
  return <Button text={text} onPress={() => show(route)} />;
}
