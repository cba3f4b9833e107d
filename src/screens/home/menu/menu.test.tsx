import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { hasScreen, registerScreens } from '#/core/navigation/screenNames';
import { startBackKey } from '#/platform/backKey';
import { entry, openMenuOn, openMenuOnHomeScreen } from './testing/screenWithMenu';

const navigate = vi.hoisted(() => vi.fn());
vi.mock('#/core/navigation/navigation', () => ({ navigate }));

const { ADD_ROOM, ADD_DEVICE_GROUP, ADD_TIMER, ADD_ROUTINE } = ModalRoute;

describe('the menu', () => {
  beforeEach(() => {
    navigate.mockClear();
    registerScreens({ [ADD_ROOM]: true, [ADD_DEVICE_GROUP]: true, [ADD_TIMER]: true });
  });

  it('offers rooms and groups on the home screen', async () => {
    await openMenuOnHomeScreen();

    await expect.poll(namesOfEntries).toEqual(['Create room', 'Create device group']);
  });

  it('offers only timers on the screen for schedules if the app has no screen for routines', async () => {
    expect(hasScreen(ADD_ROUTINE)).toBe(false);

    await openMenuOn({ route: Route.AUTOMATION_ROUTINE_TIMER });

    await expect.poll(namesOfEntries).toEqual(['Create timer']);
  });

  it('opens the screen for the pressed entry, and closes', async () => {
    await openMenuOnHomeScreen();

    await entry('Create room').click();

    await expect.poll(() => navigate.mock.calls).toEqual([[ADD_ROOM]]);
    await expect.element(entry('Create room')).not.toBeInTheDocument();
  });

  describe('on a phone with a back key', () => {
    beforeEach(() => startBackKey());

    it('closes with the back key', async () => {
      await openMenuOnHomeScreen();
      await expect.element(entry('Create room')).toBeVisible();

      await userEvent.keyboard('{Escape}'); // the back key in a browser

      await expect.element(entry('Create room')).not.toBeInTheDocument();
    });
  });
});

function namesOfEntries() {
  const entries = page.getByRole('button', { name: /^(Create|Add)/ }).elements();
  return entries.map(({ ariaLabel, textContent }) => ariaLabel ?? textContent);
}
