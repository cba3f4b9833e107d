import { beforeEach, describe, expect, it, test } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import { deviceActions } from '#/devices/devicesSlice';
import { elementAt } from '#/ui/testing/elementAt';
import { dragMouse, startMouseDrag } from '#/ui/testing/mouse';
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

  it('doesn’t stop the vacuum while the mouse moves on the pressed arrow', async () => {
    await startMouseDrag(rightArrow.element(), { x: 3 });

    expect(home.takeSent()).toEqual([turnRight]);
  });

  it('stops the vacuum once when the mouse leaves the pressed arrow', async () => {
    const release = await startMouseDrag(rightArrow.element(), { x: 200 });
    expect(home.takeSent()).toEqual([turnRight, stop]);

    release();
    expect(home.takeSent()).toEqual([]);
  });

  it('doesn’t stop the vacuum when the pressed arrow gets the focus', async () => {
    focus(backArrow);

    await startMouseDrag(rightArrow.element(), {}); // presses the mouse without moving or releasing it
    focus(rightArrow);

    expect(home.takeSent()).toEqual([turnRight]);
  });

  it('is disabled for a moment after its use', async () => {
    await dragMouse(rightArrow.element(), {}); // presses and releases the mouse without moving it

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
