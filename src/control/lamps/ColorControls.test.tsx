import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { RGBColor } from '#/core/colors/colors';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { openTestControls } from '../testing/openTestControls';
import { Color, ColorGroup } from './ColorControls';

const PINK = { red: 255, green: 128, blue: 128 };
const LIME = { red: 0, green: 255, blue: 0 };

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

  it('doesn’t follow it while the user is holding a key', async () => {
    home.show(<Color localDeviceId="lamp" />);
    await expectThumbAt('green, 120°, 100 %');
    await press('{PageUp>}');
    await changeAndDraw(() => home.report('lamp', { color: PINK }));
    await press('{PageUp}');
    await expectThumbAt('turquoise, 180°, 100 %');
  });

  it('goes back to an earlier colour only if the lamp keeps it for two seconds', async () => {
    // On a busy machine, the pauses between the keys would be long enough for the thumb to go back.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    home.show(<Color localDeviceId="lamp" />);
    await expectThumbAt('green, 120°, 100 %');
    await press('{PageUp}{PageUp}');
    const [[, firstMessage]] = home.takeSent() as [[string, { color: RGBColor }]];
    const reportFirstColor = () => changeAndDraw(() => home.report('lamp', { color: firstMessage.color }));

    await reportFirstColor();
    vi.advanceTimersByTime(1000);
    await press('{PageUp}');
    await expectThumbAt('blue, 210°, 100 %');

    await reportFirstColor();
    vi.advanceTimersByTime(2000);
    await expectThumbAt('green, 150°, 100 %');
  });

  it('stays where it is while the lamps of a group differ', async () => {
    home.addDevice('other', { color: LIME });
    home.addGroup('both', ['lamp', 'other']);
    home.show(<ColorGroup deviceGroupId="both" />);
    await expectThumbAt('green, 120°, 100 %');
    await changeAndDraw(() => home.report('lamp', { color: PINK }));
    await press('{PageUp}');
    await expectThumbAt('green, 150°, 100 %');
  });
});
