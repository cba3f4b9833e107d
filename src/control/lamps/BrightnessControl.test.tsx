import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { LampColorMode } from '#/devices/lampColorMode';
import { openTestControls } from '../testing/openTestControls';
import { BrightnessControl } from './BrightnessControl';
import { makeTenPercentBrighter } from './testing/makeTenPercentBrighter';

const red = { red: 255, green: 0, blue: 0 };
const slider = page.getByRole('slider');
/** Lamps fade to their new brightness in 200 milliseconds. */
const brighter = { brightness: { percentage: 60 }, transitionTime: 200 };

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

// A lamp remembers its last colour and its last white. The app has a tab for each, with a slider for the brightness.
// Moving that slider also turns the lamp to the light of the tab.
describe.each([
  ['red', { mode: 'rgb' }],
  ['white', { mode: 'cct' }],
])('when the user makes a %s lamp brighter', (_, { mode }) => {
  const lamp = { mode, color: red, temperature: 3000 };

  it('on the tab for colours, the lamp gets its last colour', async () => {
    const sent = await makeBrighter(lamp, { tab: LampColorMode.RGB });
    expect(sent).toEqual([{ to: 'lamp', ...brighter, color: red }]);
  });

  it('on the tab for whites, the lamp gets its last white', async () => {
    const sent = await makeBrighter(lamp, { tab: LampColorMode.CCT });
    expect(sent).toEqual([{ to: 'lamp', ...brighter, temperature: 3000 }]);
  });

  it('on its tile, which has no tabs, the lamp keeps its light', async () => {
    const sent = await makeBrighter(lamp);
    expect(sent).toEqual([{ to: 'lamp', ...brighter }]);
  });
});

it('a lamp keeps its scene when the user makes it brighter on the tab for scenes', async () => {
  const lamp = { mode: 'cmd', active_scene: '117' };
  const sent = await makeBrighter(lamp, { tab: LampColorMode.SCENE });
  expect(sent).toEqual([{ to: 'lamp', ...brighter }]);
});

describe('a lamp out of reach', () => {
  beforeEach(async () => {
    home.addDevice('lamp', { status: 'on', mode: 'rgb', color: red, brightness: { percentage: 50 } });
    home.show(<BrightnessControl localDeviceId="lamp" />);
    await expect.poll(isSliderRed).toBe(true);

    home.connect('lamp', { status: 'unreachable' });
  });

  it('is shown without its colour', async () => {
    await expect.poll(isSliderRed).toBe(false);
  });

  it('can’t be dimmed', async () => {
    await expect.element(slider).toHaveAttribute('aria-disabled', 'true');
    await makeTenPercentBrighter();
    expect(home.takeChanges()).toEqual([]);
  });
});

it('screen readers call the slider of a lamp without a name "Brightness"', async () => {
  home.addDevice('lamp', {}, { name: undefined });
  home.show(<BrightnessControl localDeviceId="lamp" />);
  await expect.element(slider).toHaveAccessibleName('Brightness');
});

/** Changes the brightness of a lamp from 50 to 60 percent. Returns what is sent to the lamp. */
async function makeBrighter(lamp: DeviceState, { tab }: { tab?: LampColorMode } = {}) {
  home.addDevice('lamp', { ...lamp, brightness: { percentage: 50 } });
  home.show(<BrightnessControl localDeviceId="lamp" lampMode={tab} />);
  await makeTenPercentBrighter();
  return home.takeChanges();
}

function isSliderRed(): boolean {
  return slider.element().querySelector('stop[stop-color="#ff0000"]') !== null;
}
