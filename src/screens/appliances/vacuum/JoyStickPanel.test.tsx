import { beforeEach, describe, expect, it, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { elementAt } from '#/ui/testing/elementAt';
import { expectRequests, takeRequests } from '../../testing/requests';
import { openVacuums } from './testing/openVacuums';

const remoteButton = page.getByRole('button', { name: 'REMOTE' });
const backArrow = page.getByRole('button', { name: 'Drive back' });
const rightArrow = page.getByRole('button', { name: 'Turn right' });

// The numbers that vacuums use for directions.
const BACK = 2;
/** The maker calls this "left": it is the left of a person who faces the vacuum. */
const RIGHT = 3;

describe('the joystick of a vacuum', () => {
  let home: ReturnType<typeof openVacuums>;
  beforeEach(async () => {
    home = openVacuums('vacuum', 'other');
    home.showVacuum('vacuum');
    await remoteButton.click();
  });

  it('stops the vacuum when the mouse leaves the pressed arrow', () => {
    const mouse = pressMouse(rightArrow.element());
    mouse.move(3); // still on the arrow
    expect(takeRequests(home)).toEqual([{ to: 'vacuum', direction: RIGHT }]);

    mouse.move(200); // far outside
    expect(takeRequests(home)).toEqual([{ to: 'vacuum', cleaning: 'off' }]);

    mouse.release();
    expect(takeRequests(home)).toEqual([]);
  });

  // An arrow that is held with a key stops the vacuum when it loses the focus. Here, no key is held.
  it('doesn’t stop the vacuum when the pressed arrow takes the focus from another one', () => {
    (backArrow.element() as HTMLElement).focus();

    pressMouse(rightArrow.element());
    (rightArrow.element() as HTMLElement).focus();

    expect(takeRequests(home)).toEqual([{ to: 'vacuum', direction: RIGHT }]);
  });

  it('is disabled for a moment after its use, while the vacuum stops', async () => {
    pressMouse(rightArrow.element()).release();

    await expect.element(backArrow).toHaveAttribute('aria-disabled', 'true');
    await expect.element(backArrow).not.toHaveAttribute('aria-disabled', 'true'); // after a second
  });

  it('stops the vacuum when the screen is closed while a key is held', async () => {
    (backArrow.element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter>}');
    await expectRequests(home, [{ to: 'vacuum', direction: BACK }]);

    home.showVacuum('other');

    await expectRequests(home, [{ to: 'vacuum', cleaning: 'off' }]);
    await userEvent.keyboard('{/Enter}');
  });
});

test('the Wi-Fi strength of a vacuum doesn’t cover its right arrow', async () => {
  const home = openVacuums();
  home.addVacuum(
    'vacuum',
    { wifi_parameters: { rssi: -48 } },
    { isWifiSignalStrengthIndicatorVisible: true },
  );
  home.showVacuum('vacuum');
  await remoteButton.click();

  const icon = rightArrow.element().querySelector('svg')!;
  expect(rightArrow.element().contains(elementAt(icon))).toBe(true);
});

/** Presses the mouse near the middle of an element. `move` takes the distance from there to the right, in pixels. */
function pressMouse(element: Element) {
  const { x, y, width, height } = element.getBoundingClientRect();
  const fire = (type: string, distance: number) =>
    element.dispatchEvent(
      new MouseEvent(type, {
        bubbles: true,
        buttons: 1,
        clientX: x + 0.6 * width + distance,
        clientY: y + height / 2,
      }),
    );
  fire('mousedown', 0);
  return {
    move: (distance: number) => fire('mousemove', distance),
    release: () => fire('mouseup', 0),
  };
}
