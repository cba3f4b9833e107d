import { useEffect } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { hasScreen, registerScreens } from '#/core/navigation/screenNames';
import { startBackKey } from '#/platform/backKey';
import { freezeTouchTime, tap } from '#/platform/testing/touch';
import { Button } from '#/ui/Button';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { MenuProvider } from './MenuProvider';
import { useMenu } from './useMenu';

const navigate = vi.hoisted(() => vi.fn());
vi.mock('#/core/navigation/navigation', () => ({ navigate }));

const { ADD_ROOM, ADD_DEVICE_GROUP, ADD_TIMER, ADD_ROUTINE } = ModalRoute;
registerScreens({ [ADD_ROOM]: true, [ADD_DEVICE_GROUP]: true, [ADD_TIMER]: true });

const entry = (name: string) => page.getByRole('button', { name });

beforeEach(() => vi.clearAllMocks());

describe('the menu', () => {
  const entries = page.getByRole('button', { name: /^(Create|Add)/ });

  beforeEach(() => {
    renderInKit(
      <MenuProvider>
        <OpenButton text="Open from home" screen={Route.DEVICE_GROUP_ROOM} />
        <OpenButton text="Open from schedules" screen={Route.AUTOMATION_ROUTINE_TIMER} />
      </MenuProvider>,
    );
  });

  it('offers rooms and groups on the home screen', async () => {
    await entry('Open from home').click();

    await expect.element(entry('Create room')).toBeVisible();
    await expect.element(entry('Create device group')).toBeVisible();
    expect(entries.elements()).toHaveLength(2);
  });

  it('offers no routines if the app has no screen for them', async () => {
    expect(hasScreen(ADD_ROUTINE)).toBe(false);

    await entry('Open from schedules').click();

    await expect.element(entry('Create timer')).toBeVisible();
    expect(entries.elements()).toHaveLength(1);
  });

  it('closes with the back key', async () => {
    onTestFinished(startBackKey());
    await entry('Open from schedules').click();
    await expect.element(entry('Create timer')).toBeVisible();

    await userEvent.keyboard('{Escape}');

    await expect.element(entry('Create timer')).not.toBeInTheDocument();
  });

  it('opens the screen for the pressed entry, and closes', async () => {
    await entry('Open from home').click();

    await entry('Create room').click();

    await expect.poll(() => navigate.mock.calls).toEqual([[ADD_ROOM]]);
    await expect.element(entry('Create room')).not.toBeInTheDocument();
  });
});

// After a touch, the browser clicks whatever is there by then. The menu may have closed already.
describe('the screen behind the menu isn’t pressed', () => {
  const onPressScreen = vi.fn();

  beforeEach(async () => {
    renderInKit(
      <MenuProvider>
        <Pressable onPress={onPressScreen} style={StyleSheet.absoluteFill} />
        <OpenMenuAtOnce />
      </MenuProvider>,
    );
    await expect.element(entry('Create room')).toBeVisible();
  });

  it('by a tap on an entry', async () => {
    const { x, y } = entry('Create room').element().getBoundingClientRect();

    await tap(x + 20, y + 20);

    await expect.element(entry('Create room')).not.toBeInTheDocument();
    expect(navigate.mock.calls).toEqual([[ADD_ROOM]]);
    expect(onPressScreen).not.toHaveBeenCalled();
  });

  it('by a tap next to the menu', async () => {
    await tap(20, 20);

    await expectClosedWithoutPress();
  });

  it('by a double tap next to the menu', async () => {
    freezeTouchTime(); // during this test, so that two taps are a double tap even on a busy machine

    await tap(20, 20);
    await tap(20, 20);

    await expectClosedWithoutPress();
  });

  async function expectClosedWithoutPress() {
    await expect.element(entry('Create room')).not.toBeInTheDocument();
    expect(navigate).not.toHaveBeenCalled();
    expect(onPressScreen).not.toHaveBeenCalled();
  }
});

function OpenButton({ text, screen }: { text: string; screen: string }) {
  const { show } = useMenu();
  return <Button text={text} onPress={() => show(screen)} />;
}

function OpenMenuAtOnce() {
  const { show } = useMenu();
  useEffect(() => show(Route.DEVICE_GROUP_ROOM), [show]);
  return null;
}
