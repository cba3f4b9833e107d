import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { LampColorMode } from '#/devices/lampColorMode';
import { pressKey } from '#/ui/testing/pressKey';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { BrightnessControl } from './BrightnessControl';
import { CCT_STATE_KEY, RGB_STATE_KEY } from './presetSlots';
import { getChangedPresets } from './testing/getChangedPresets';

const red = { red: 255, green: 0, blue: 0 };
const slider = page.getByRole('slider');
/** Lamps fade to their new brightness in 200 milliseconds. */
const brighter = { brightness: { percentage: 60 }, transitionTime: 200 };

/** The places of the presets that the user last chose for the lamp. */
const LAST_COLOR = 2;
const LAST_WHITE = 4;

let home: TestControls;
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
    await makeBrighter(lamp, LampColorMode.RGB);
    expect(home.takeSent()).toEqual([{ to: 'lamp', ...brighter, color: red }]);
  });

  it('on the tab for whites, the lamp gets its last white', async () => {
    await makeBrighter(lamp, LampColorMode.CCT);
    expect(home.takeSent()).toEqual([{ to: 'lamp', ...brighter, temperature: 3000 }]);
  });

  it('on its tile, which has no tabs, the lamp keeps its light', async () => {
    await makeBrighter(lamp);
    expect(home.takeSent()).toEqual([{ to: 'lamp', ...brighter }]);
  });
});

it('a lamp keeps its scene when the user makes it brighter on the tab for scenes', async () => {
  await makeBrighter({ mode: 'cmd', active_scene: '117' }, LampColorMode.SCENE);
  expect(home.takeSent()).toEqual([{ to: 'lamp', ...brighter }]);
});

// Users choose the light of a lamp from two lists of presets: colours and whites. If the user then changes the
// brightness of the lamp, the app saves the new brightness in the preset that was last chosen.
describe('the new brightness', () => {
  const { brightness } = brighter;

  it('of a red lamp is saved in its last colour', async () => {
    await makeBrighter({ mode: 'rgb', color: red }, LampColorMode.RGB);

    expect(getChangedPresets(home)).toEqual([
      { list: 'colorPresets', place: LAST_COLOR, mode: 'rgb', color: red, brightness },
    ]);
  });

  const whiteThatWasRed = { mode: 'cct', temperature: 3000, color: red };
  it.each([
    ['a white lamp', whiteThatWasRed, { temperature: 3000 }],
    ['a lamp that hasn’t reported its light', {}, { temperature: 2700 }],
  ])('of %s is saved in its last white, even on the tab for colours', async (_, lamp, { temperature }) => {
    await makeBrighter(lamp, LampColorMode.RGB);

    expect(getChangedPresets(home)).toEqual([
      { list: 'temperaturePresets', place: LAST_WHITE, mode: 'cct', temperature, brightness },
    ]);
  });

  it('of a lamp that plays a scene is not saved', async () => {
    await makeBrighter({ mode: 'cmd', active_scene: '117' }, LampColorMode.RGB);

    expect(home.takeSent()).toMatchObject([{ to: 'lamp', ...brighter }]);
    expect(getChangedPresets(home)).toEqual([]);
  });
});

describe('a lamp out of reach', () => {
  beforeEach(async () => {
    home.addDevice('lamp', { status: 'on', mode: 'rgb', color: red, brightness: { percentage: 50 } });
    home.show(<BrightnessControl localDeviceId="lamp" />);
    await expect.poll(isSliderRed).toBe(true);

    home.setConnection('lamp', { status: 'unreachable' });
  });

  it('is shown without its colour', async () => {
    await expect.poll(isSliderRed).toBe(false);
  });

  it('can’t be dimmed', async () => {
    await expect.element(slider).toHaveAttribute('aria-disabled', 'true');
    await pressKey(slider, '{PageUp}');
    expect(slider.element().textContent).toBe('50%');
    expect(home.takeSent()).toEqual([]);
    // The app would also save a new brightness in a preset.
    expect(getChangedPresets(home)).toEqual([]);
  });
});

// A lamp that is on at 0 percent looks broken, so the app sets it to 1 percent as soon as it is connected.
describe('a lamp at 0 percent', () => {
  beforeEach(async () => {
    home.addDevice('lamp', { mode: 'cct', temperature: 3000, brightness: { percentage: 0 } });
    home.setConnection('lamp', { status: 'connecting' });
    home.show(<BrightnessControl localDeviceId="lamp" />);
    await expect.element(slider).toBeVisible();
  });

  async function finishConnecting(): Promise<void> {
    await changeAndDraw(() => home.setConnection('lamp'));
    await expect.element(slider).not.toHaveAttribute('aria-disabled');
  }

  it('is shown at 1 percent', async () => {
    await expect.element(slider).toHaveTextContent('1%');
  });

  it('is set to 1 percent once it is connected', async () => {
    expect(home.takeSent()).toEqual([]);
    await finishConnecting();
    expect(home.takeSent()).toEqual([{ to: 'lamp', brightness: { percentage: 1 }, transitionTime: 200 }]);
  });

  it('is not set again if it still reports 0 percent', async () => {
    await finishConnecting();
    home.takeSent();

    await changeAndDraw(() => home.report('lamp', { brightness: { percentage: 0 }, status: 'on' }));

    expect(home.takeSent()).toEqual([]);
    expect(getChangedPresets(home)).toEqual([]); // Presets only store the brightness that the user sets.
  });
});

it('screen readers call the slider of a lamp without a name "Brightness"', async () => {
  home.addDevice('lamp', {}, { name: undefined });
  home.show(<BrightnessControl localDeviceId="lamp" />);
  await expect.element(slider).toHaveAccessibleName('Brightness');
});

/** Changes the brightness of a lamp from 50 to 60 percent, on one of its tabs or on its tile. */
async function makeBrighter(lamp: DeviceState, tab?: LampColorMode): Promise<void> {
  const state = { [RGB_STATE_KEY]: LAST_COLOR, [CCT_STATE_KEY]: LAST_WHITE };
  home.addDevice('lamp', { ...lamp, brightness: { percentage: 50 } }, { state });
  home.show(<BrightnessControl localDeviceId="lamp" lampMode={tab} />);
  await pressKey(slider, '{PageUp}');
}

function isSliderRed(): boolean {
  return slider.element().querySelector('stop[stop-color="#ff0000"]') !== null;
}
