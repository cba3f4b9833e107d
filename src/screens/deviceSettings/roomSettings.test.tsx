import { beforeEach, describe, expect, it } from 'vitest';
import { button, enterSeconds, getShownTexts, openAppWithSettings } from './testing/settingsScreens';

describe('the settings of a room', () => {
  let home: Awaited<ReturnType<typeof openAppWithSettings>>;
  beforeEach(async () => {
    home = await openAppWithSettings();
  });

  it('store how long its lamps take to switch on, in milliseconds', async () => {
    home.addLamp('lamp', { canFade: true });
    home.addRoom('Kitchen', ['lamp']);
    home.openRoomSettings('Kitchen');

    await enterSeconds('Switch On Room Transition', '1.50');

    expect(home.getRoom('Kitchen').temp_fade).toEqual({ in: 1500, out: 0 });
  });

  it('no longer offer transitions when the room gets a lamp that can’t fade', async () => {
    home.addLamp('lamp', { canFade: true });
    home.addLamp('old lamp', { canFade: false });
    home.addRoom('Kitchen', ['lamp']);
    home.openRoomSettings('Kitchen');
    await expect.element(button(/Switch On Room/)).toBeVisible();

    home.addToRoom('Kitchen', 'old lamp');

    await expect.element(button(/Switch On Room/)).not.toBeInTheDocument();
  });

  // The screen closes with an animation, during which it is still visible.
  it('show the same texts as before while they close because the room was removed', async () => {
    home.addRoom('Kitchen');
    home.openRoomSettings('Kitchen');
    await expect.element(button('Edit room')).toBeVisible();
    const textsBefore = getShownTexts();

    await home.removeRoom('Kitchen');

    expect(getShownTexts()).toBe(textsBefore);
  });
});
