import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { Locator } from 'vitest/browser';
import { ModalRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { freezeTouchTime, tap } from '#/platform/testing/touch';
import { entry, openMenuOnHomeScreen } from './testing/screenWithMenu';

const navigate = vi.hoisted(() => vi.fn());
vi.mock('#/core/navigation/navigation', () => ({ navigate }));

// When a finger is lifted, the menu closes. The browser sends the click a moment later, and it must not press what was
// behind the menu.
describe('a tap closes the menu, but doesn’t press the screen behind it', () => {
  const pressScreen = vi.fn();
  beforeEach(async () => {
    vi.clearAllMocks();
    registerScreens({ [ModalRoute.ADD_ROOM]: true });
    await openMenuOnHomeScreen(pressScreen);
    await expect.element(entry('Create room')).toBeVisible();
  });

  it('if it is on an entry', async () => {
    await tapOn(entry('Create room'));

    await expect.element(entry('Create room')).not.toBeInTheDocument();
    expect(navigate.mock.calls).toEqual([[ModalRoute.ADD_ROOM]]);
    expect(pressScreen).not.toHaveBeenCalled();
  });

  it('if it is next to the menu', async () => {
    await tapNextToMenu();

    await expect.element(entry('Create room')).not.toBeInTheDocument();
    expect(navigate).not.toHaveBeenCalled();
    expect(pressScreen).not.toHaveBeenCalled();
  });

  it('if it is a double tap next to the menu', async () => {
    freezeTouchTime(); // so that two taps are a double tap even on a slow machine

    await tapNextToMenu();
    await tapNextToMenu();

    await expect.element(entry('Create room')).not.toBeInTheDocument();
    expect(navigate).not.toHaveBeenCalled();
    expect(pressScreen).not.toHaveBeenCalled();
  });
});

const tapNextToMenu = () => tap(20, 600);

function tapOn(element: Locator) {
  const { x, y } = element.element().getBoundingClientRect();
  return tap(x + 20, y + 20);
}
