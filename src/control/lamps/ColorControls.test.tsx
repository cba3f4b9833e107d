import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { RGBColor } from '#/core/colors/colors';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { pressKey } from '#/ui/testing/pressKey';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { Color, ColorGroup } from './ColorControls';

const GREEN_AT_120 = { red: 0, green: 255, blue: 0 };
const GREEN_AT_150 = { red: 0, green: 255, blue: 128 };
const PALE_RED_AT_0 = { red: 255, green: 128, blue: 128 }; // half-way to white

describe('the thumb of the colour wheel', () => {
  const wheel = page.getByRole('slider', { name: 'Color' }); // The key PageUp turns the thumb by 30°.
  const expectThumbAt = (place: string) => expect.element(wheel).toHaveAttribute('aria-valuetext', place);

  let home: TestControls;
  beforeEach(() => {
    // Time only passes in `reportAndWait`, however slow the machine is.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    home = openTestControls();
    home.addDevice('lamp', { color: GREEN_AT_120 });
  });

  /** Lets the lamp report a colour, and draws the thumb as it is after this time. */
  async function reportAndWait(color: RGBColor, { seconds }: { seconds: number }): Promise<void> {
    await changeAndDraw(() => home.report('lamp', { color }));
    await changeAndDraw(() => vi.advanceTimersByTime(1000 * seconds));
  }

  it('follows the lamp’s colour', async () => {
    home.show(<Color localDeviceId="lamp" />);
    await expectThumbAt('green, 120°, 100 %');

    await reportAndWait(PALE_RED_AT_0, { seconds: 1 });
    await expectThumbAt('red, 0°, 50 %');
  });

  it('doesn’t follow the lamp’s colour while the user is holding a key', async () => {
    home.show(<Color localDeviceId="lamp" />);
    await expectThumbAt('green, 120°, 100 %');

    await pressKey(wheel, '{PageUp>}'); // isn't released
    await expectThumbAt('green, 150°, 100 %');

    await reportAndWait(PALE_RED_AT_0, { seconds: 1 });
    await expectThumbAt('green, 150°, 100 %');
  });

  // If the lamp doesn't follow the thumb within two seconds, the thumb goes back to the lamp's colour.
  describe('after the user has turned it from 120° to 180°', () => {
    beforeEach(async () => {
      home.show(<Color localDeviceId="lamp" />);
      await expectThumbAt('green, 120°, 100 %');
      await pressKey(wheel, '{PageUp}');
      await pressKey(wheel, '{PageUp}');
      await expectThumbAt('turquoise, 180°, 100 %');
    });

    it('stays at 180° if a slow lamp only now reports 150°', async () => {
      await reportAndWait(GREEN_AT_150, { seconds: 1 });
      await expectThumbAt('turquoise, 180°, 100 %');
    });

    it('goes back to 150° if the lamp stays there for two seconds', async () => {
      await reportAndWait(GREEN_AT_150, { seconds: 2 });
      await expectThumbAt('green, 150°, 100 %');
    });
  });

  it('stays where it is while the lamps of a group differ', async () => {
    home.addDevice('other', { color: GREEN_AT_120 });
    home.addGroup('both', ['lamp', 'other']);
    home.show(<ColorGroup deviceGroupId="both" />);
    await expectThumbAt('green, 120°, 100 %');

    await reportAndWait(PALE_RED_AT_0, { seconds: 1 });
    await expectThumbAt('green, 120°, 100 %');
  });
});
