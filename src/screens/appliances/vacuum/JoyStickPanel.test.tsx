import { beforeEach, describe, expect, it, test } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import { deviceActions } from '#/devices/devicesSlice';
import { elementAt } from '#/ui/testing/elementAt';
import { openVacuums } from './testing/openVacuums';

const remoteButton = page.getByRole('button', { name: 'REMOTE' });
const backArrow = page.getByRole('button', { name: 'Drive back' });
const rightArrow = page.getByRole('button', { name: 'Turn right' });

// What the vacuum receives.
const driveBack = { to: 'vacuum', direction: 2 };
const turnRight = { to: 'vacuum', direction: 3 };
const stop = { to: 'vacuum', cleaning: 'off' };

describe('the joystick of a vacuum', () => {
  let home: ReturnType<typeof openVacuums>;
  beforeEach(async () => {
    home = openVacuums('vacuum');
    home.showVacuum('vacuum');
    await remoteButton.click();
  });

  it('stops the vacuum once when the mouse leaves the pressed arrow', () => {
    const mouse = pressMouse(rightArrow);
    mouse.moveRight(3); // still on the arrow
    expect(home.takeSent()).toEqual([turnRight]);

    mouse.moveRight(200);
    expect(home.takeSent()).toEqual([stop]);

    mouse.release();
    expect(home.takeSent()).toEqual([]);
  });

  it('doesn’t stop the vacuum when the pressed arrow gets the focus', () => {
    focus(backArrow);

    pressMouse(rightArrow);
    focus(rightArrow);

    expect(home.takeSent()).toEqual([turnRight]);
  });

  it('is disabled for a moment after its use', async () => {
    pressMouse(rightArrow).release();

    await expect.element(backArrow).toHaveAttribute('aria-disabled', 'true');
    await expect.element(backArrow).not.toHaveAttribute('aria-disabled', 'true');
  });

  it('stops the vacuum when its screen closes while a key is held', async () => {
    focus(backArrow);
    await userEvent.keyboard('{Enter>}'); // holds the key
    expect(home.takeSent()).toEqual([driveBack]);

    home.show(null);

    expect(home.takeSent()).toEqual([stop]);
    await userEvent.keyboard('{/Enter}');
  });
});

test('the Wi-Fi strength of a vacuum doesn’t cover its right arrow', async () => {
  const home = openVacuums('vacuum');
  const withWifiStrength = { localDeviceId: 'vacuum', isWifiSignalStrengthIndicatorVisible: true };
  home.store.dispatch(deviceActions.updateDevice(withWifiStrength));
  home.report('vacuum', { wifi_parameters: { rssi: -48 } });
  home.showVacuum('vacuum');
  await remoteButton.click();

  const icon = rightArrow.element().querySelector('svg')!;
  expect(rightArrow.element().contains(elementAt(icon))).toBe(true);
});

const focus = (arrow: Locator) => (arrow.element() as HTMLElement).focus();

/** Presses the mouse near the middle of an arrow. `moveRight` takes the distance from there, in pixels. */
function pressMouse(arrow: Locator) {
  const { x, y, width, height } = arrow.element().getBoundingClientRect();
  const fire = (type: string, distance = 0) => {
    const clientX = x + 0.6 * width + distance;
    const clientY = y + height / 2;
    arrow.element().dispatchEvent(new MouseEvent(type, { bubbles: true, buttons: 1, clientX, clientY }));
  };
  fire('mousedown');
  return {
    moveRight: (distance: number) => fire('mousemove', distance),
    release: () => fire('mouseup'),
  };
}
