import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { openTestControls } from '../testing/openTestControls';
import { Color, ColorGroup } from './ColorControls';

const LIME = { red: 0, green: 255, blue: 0 }; // at 120°
const MINT = { red: 0, green: 255, blue: 128 }; // at 150°
const PINK = { red: 255, green: 128, blue: 128 }; // at 0°, half-way to white

describe('the thumb of the colour wheel', () => {
  const wheel = page.getByRole('slider', { name: 'Color' });
  const expectThumbAt = (place: string) => expect.element(wheel).toHaveAttribute('aria-valuetext', place);

  /** Turns the colour by 30 degrees for each {PageUp}. */
  const press = (keys: string) => {
    (wheel.element() as HTMLElement).focus();
    return userEvent.keyboard(keys);
  };

  let home: ReturnType<typeof openTestControls>;
  beforeEach(() => {
    home = openTestControls();
    home.addDevice('lamp', { color: LIME });
  });

  it('follows the lamp’s colour', async () => {
    home.show(<Color localDeviceId="lamp" />);
    await expectThumbAt('green, 120°, 100 %');
    home.report('lamp', { color: PINK });
    await expectThumbAt('red, 0°, 50 %');
  });

  it('doesn’t follow the lamp’s colour while the user is holding a key', async () => {
    home.show(<Color localDeviceId="lamp" />);
    await expectThumbAt('green, 120°, 100 %');

    await press('{PageUp>}'); // without the release
    await changeAndDraw(() => home.report('lamp', { color: PINK })); // waits until the page has been drawn
    await press('{PageUp}');

    // Twice 30° from lime, and not from pink.
    await expectThumbAt('turquoise, 180°, 100 %');
  });

  // If the lamp doesn't follow the thumb within two seconds, the thumb goes back to the lamp's colour.
  describe('after the user has turned it from 120° to 180°', () => {
    beforeEach(async () => {
      // On a busy machine, the pauses between the keys would be long enough for the thumb to go back.
      vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
      onTestFinished(() => void vi.useRealTimers());
      home.show(<Color localDeviceId="lamp" />);
      await expectThumbAt('green, 120°, 100 %');
      await press('{PageUp}{PageUp}');
      await expectThumbAt('turquoise, 180°, 100 %');
    });

    it('stays at 180° if a slow lamp only now reports 150°', async () => {
      await changeAndDraw(() => home.report('lamp', { color: MINT }));
      vi.advanceTimersByTime(1000);
      await press('{PageUp}');
      await expectThumbAt('blue, 210°, 100 %'); // 30° from 180°, so the thumb was still there
    });

    it('goes back to 150° if the lamp stays there for two seconds', async () => {
      await changeAndDraw(() => home.report('lamp', { color: MINT }));
      vi.advanceTimersByTime(2000);
      await expectThumbAt('green, 150°, 100 %');
    });
  });

  it('stays where it is while the lamps of a group differ', async () => {
    home.addDevice('other', { color: LIME });
    home.addGroup('both', ['lamp', 'other']);
    home.show(<ColorGroup deviceGroupId="both" />);
    await expectThumbAt('green, 120°, 100 %');

    await changeAndDraw(() => home.report('lamp', { color: PINK }));
    await press('{PageUp}');

    // 30° from lime, and not from pink.
    await expectThumbAt('green, 150°, 100 %');
  });
});
