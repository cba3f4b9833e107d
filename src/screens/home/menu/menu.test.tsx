import { Pressable, StyleSheet } from 'react-native';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { hasScreen, registerScreens } from '#/core/navigation/screenNames';
import { startBackKey } from '#/platform/backKey';
import { Button } from '#/ui/Button';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { MenuProvider } from './MenuProvider';
import { useMenu } from './useMenu';

const navigate = vi.hoisted(() => vi.fn());
vi.mock('#/core/navigation/navigation', () => ({ navigate }));

const { ADD_ROOM, ADD_DEVICE_GROUP, ADD_TIMER, ADD_ROUTINE } = ModalRoute;
const createRoom = page.getByRole('button', { name: 'Create room' }); // an entry of the menu on the home screen

/** Called when the user presses the screen anywhere outside the menu and its button. */
const pressScreen = vi.fn();

beforeEach(() => {
  vi.clearAllMocks();
  registerScreens({ [ADD_ROOM]: true, [ADD_DEVICE_GROUP]: true, [ADD_TIMER]: true });
});

/** Shows a screen, and presses its button for the menu. The entries of the menu depend on the screen's route. */
async function openMenu(route: string = Route.DEVICE_GROUP_ROOM) {
  renderInKit(
    <MenuProvider>
      <Screen route={route} />
    </MenuProvider>,
  );
  await page.getByRole('button', { name: 'Open menu' }).click();
}

function Screen({ route }: { route: string }) {
  const { show } = useMenu();
  return (
    <>
      <Pressable onPress={pressScreen} style={StyleSheet.absoluteFill} />
      <Button text="Open menu" onPress={() => show(route)} />
    </>
  );
}

describe('the menu', () => {
  function namesOfEntries() {
    const entries = page.getByRole('button', { name: /^(Create|Add)/ }).elements();
    return entries.map(({ ariaLabel, textContent }) => ariaLabel ?? textContent);
  }

  it('offers rooms and groups on the home screen', async () => {
    await openMenu();

    await expect.poll(namesOfEntries).toEqual(['Create room', 'Create device group']);
  });

  it('offers only timers on the screen for schedules if the app has no screen for routines', async () => {
    expect(hasScreen(ADD_ROUTINE)).toBe(false);

    await openMenu(Route.AUTOMATION_ROUTINE_TIMER);

    await expect.poll(namesOfEntries).toEqual(['Create timer']);
  });

  it('opens the screen for the pressed entry, and closes', async () => {
    await openMenu();

    await createRoom.click();

    await expect.poll(() => navigate.mock.calls).toEqual([[ADD_ROOM]]);
    await expect.element(createRoom).not.toBeInTheDocument();
  });

  it('closes with the back key of a phone that has one', async () => {
    onTestFinished(startBackKey());
    await openMenu();
    await expect.element(createRoom).toBeVisible();

    await userEvent.keyboard('{Escape}'); // the back key in a browser

    await expect.element(createRoom).not.toBeInTheDocument();
  });
});

// The menu closes when the finger is lifted. The browser sends the click a moment later, and impatient users tap again.
// Neither must press what was behind the menu.
describe('a tap closes the menu, but doesn’t press the screen behind it', () => {
  beforeEach(async () => {
    await openMenu();
    await expect.element(createRoom).toBeVisible();
  });

  it('if it is on an entry', async () => {
    const { x, y } = createRoom.element().getBoundingClientRect();

    await tap({ x: x + 20, y: y + 20 });

    await expect.element(createRoom).not.toBeInTheDocument();
    expect(navigate.mock.calls).toEqual([[ADD_ROOM]]);
    expect(pressScreen).not.toHaveBeenCalled();
  });

  it.each([
    ['a tap', { taps: 1 }],
    ['a double tap', { taps: 2 }],
  ])('if it is %s next to the menu', async (_, { taps }) => {
    await tap({ x: 20, y: 600, taps });

    await expect.element(createRoom).not.toBeInTheDocument();
    expect(navigate).not.toHaveBeenCalled();
    expect(pressScreen).not.toHaveBeenCalled();
  });

  /** Touches the screen like a finger. The browser creates the clicks. */
  async function tap({ x, y, taps = 1 }: { x: number; y: number; taps?: number }) {
    const frame = window.frameElement!.getBoundingClientRect();
    const touchPoints = [{ x: frame.x + x, y: frame.y + y }];
    const timestamp = Date.now() / 1000; // the same for both taps, because a slow machine may send the second one late
    for (let done = 0; done < taps; done++) {
      const clicked = new Promise((resolve) =>
        window.addEventListener('click', resolve, { capture: true, once: true }),
      );
      await cdp().send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp });
      await cdp().send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp });
      await clicked;
    }
  }
});
