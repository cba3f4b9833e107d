import { beforeEach, describe, expect, it, onTestFinished, test, vi } from 'vitest';
import { type Locator, userEvent } from 'vitest/browser';
import { mouseOn } from '#/control/testing/gestures';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { ProductIds } from '#/core/productIds';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { button } from '#/ui/testing/button';
import { elementAt } from '#/ui/testing/elementAt';
import { VacuumAllControlWidget } from './VacuumAllControlWidget';

const backArrow = button('Drive back');
const rightArrow = button('Turn right');

// What the vacuum receives.
const driveBack = { to: 'vacuum', direction: 2 };
const turnRight = { to: 'vacuum', direction: 3 };
const stop = { to: 'vacuum', cleaning: 'off' };

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

/** Opens the joystick. It needs a navigator, because it stops the vacuum when its screen is hidden. */
async function openJoystick(vacuum: DeviceRecord): Promise<void> {
  await showScreens(home, { Vacuum: <VacuumAllControlWidget entity={vacuum} /> });
  await button('REMOTE').click();
}

describe('the joystick of a vacuum', () => {
  const mouse = mouseOn(rightArrow);
  const RIGHT_OF_ARROW = 1.5; // one and a half times the width of the arrow, from its left edge

  /** Presses the arrow with the mouse, and waits until the app has drawn it as pressed. */
  const pressRightArrow = () => changeAndDraw(() => mouse.press());

  beforeEach(() => openJoystick(home.addDevice('vacuum', {}, { productId: ProductIds.ZR2 })));

  it('stops the vacuum once when the mouse leaves the pressed arrow', async () => {
    await pressRightArrow();
    mouse.move(); // within the arrow
    expect(home.takeSent()).toEqual([turnRight]);

    mouse.move(RIGHT_OF_ARROW);
    expect(home.takeSent()).toEqual([stop]);

    mouse.release(RIGHT_OF_ARROW);
    expect(home.takeSent()).toEqual([]);
  });

  // A press with the mouse also moves the focus to the pressed arrow.
  it('doesn’t stop the vacuum when the pressed arrow takes the focus from another one', async () => {
    focus(backArrow);

    await pressRightArrow();
    focus(rightArrow);

    expect(home.takeSent()).toEqual([turnRight]);
  });

  it('is disabled for a second after its use', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());

    await pressRightArrow();
    mouse.release();
    await expect.element(backArrow).toHaveAttribute('aria-disabled', 'true');
    await changeAndDraw(() => vi.advanceTimersByTime(999));
    await expect.element(backArrow).toHaveAttribute('aria-disabled', 'true');

    vi.advanceTimersByTime(1);
    await expect.element(backArrow).not.toHaveAttribute('aria-disabled', 'true');
  });

  it('stops the vacuum when its screen closes while a key is held', async () => {
    focus(backArrow);
    onTestFinished(() => userEvent.keyboard('{/Enter}')); // releases the key
    await userEvent.keyboard('{Enter>}'); // holds the key
    expect(home.takeSent()).toEqual([driveBack]);

    home.show(null);

    expect(home.takeSent()).toEqual([stop]);
  });

  const focus = (arrow: Locator) => (arrow.element() as HTMLElement).focus();
});

test('the Wi-Fi strength of a vacuum doesn’t cover its right arrow', async () => {
  const showingWifiStrength = { productId: ProductIds.ZR2, isWifiSignalStrengthIndicatorVisible: true };
  await openJoystick(home.addDevice('vacuum', { wifi_parameters: { rssi: -48 } }, showingWifiStrength));

  const icon = rightArrow.element().querySelector('svg')!;
  expect(rightArrow.element()).toContainElement(elementAt(icon) as SVGElement);
});
