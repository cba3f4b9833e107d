import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { LampColorMode } from '#/devices/lampColorMode';
import { openTestControls } from '../testing/openTestControls';
import { BrightnessControl } from './BrightnessControl';
import { makeTenPercentBrighter } from './testing/makeTenPercentBrighter';

const red = { red: 255, green: 0, blue: 0 };
const slider = page.getByRole('slider');

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

// A lamp has tabs for whites, colours and scenes. It turns white or coloured when it gets a white or a colour.
describe('when the user makes a lamp brighter', () => {
  /** Sets the brightness from 50 to 60 percent. Returns what is sent to the lamp. */
  async function makeBrighter({ lamp, tab }: { lamp: DeviceState; tab?: LampColorMode }) {
    home.addDevice('lamp', { ...lamp, brightness: { percentage: 50 } });
    home.show(<BrightnessControl localDeviceId="lamp" lampMode={tab} />);
    await makeTenPercentBrighter();
    return home.takeChanges();
  }

  const brightness = { percentage: 60 };
  const transitionTime = 200;

  it('on its tile, which has no tabs, only the brightness is sent', async () => {
    const sent = await makeBrighter({ lamp: { mode: 'rgb', color: red } });
    expect(sent).toEqual([{ to: 'lamp', brightness, transitionTime }]);
  });

  it('on the tab for whites, its white is also sent', async () => {
    const lamp = { mode: 'cct', temperature: 3000, color: red };
    const sent = await makeBrighter({ lamp, tab: LampColorMode.CCT });
    expect(sent).toEqual([{ to: 'lamp', brightness, temperature: 3000, transitionTime }]);
  });

  it('on the tab for colours, the last colour of a white lamp is also sent', async () => {
    const lamp = { mode: 'cct', temperature: 3000, color: red };
    const sent = await makeBrighter({ lamp, tab: LampColorMode.RGB });
    expect(sent).toEqual([{ to: 'lamp', brightness, color: red, transitionTime }]);
  });

  it('on the tab for scenes, only the brightness is sent', async () => {
    const lamp = { mode: 'cmd', active_scene: '117' };
    const sent = await makeBrighter({ lamp, tab: LampColorMode.SCENE });
    expect(sent).toEqual([{ to: 'lamp', brightness, transitionTime }]);
  });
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

function isSliderRed(): boolean {
  return slider.element().querySelector('stop[stop-color="#ff0000"]') !== null;
}
