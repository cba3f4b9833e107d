import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { deviceActions } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { openTestControls } from '../testing/openTestControls';
import { BrightnessControl } from './BrightnessControl';
import { CCT_STATE_KEY, RGB_STATE_KEY } from './presetSlots';
import type { LampPreset } from './presetsSlice';
import { getChangedPresets } from './testing/changedPresets';

const RED = { red: 255, green: 0, blue: 0 };
/** How long the lamp takes to change its brightness, in milliseconds. */
const transitionTime = 200;
const slider = page.getByRole('slider');

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

/** Makes the lamp ten percent brighter. */
async function pressPageUp(): Promise<void> {
  await expect.element(slider).toBeVisible();
  (slider.element() as HTMLElement).focus();
  await userEvent.keyboard('{PageUp}');
}

describe('changing the brightness from 50 to 60 percent', () => {
  const brightness = { percentage: 60 };
  const redLamp = { mode: 'rgb', color: RED };
  const whiteLamp = { mode: 'cct', temperature: 3000, color: RED }; // red is its last colour
  const lampWithScene = { mode: 'cmd', active_scene: '117' };
  beforeEach(() => home.addDevice('lamp', { brightness: { percentage: 50 } }));

  it.each<[string, { lamp: DeviceState; tab?: LampColorMode; sent: DeviceState }]>([
    ['only the brightness on a tile, which is no tab', { lamp: redLamp, sent: { brightness } }],
    [
      'also the white on the temperature tab',
      { lamp: whiteLamp, tab: LampColorMode.CCT, sent: { brightness, temperature: 3000 } },
    ],
    [
      'also the colour on the colour tab, even if the lamp is white',
      { lamp: whiteLamp, tab: LampColorMode.RGB, sent: { brightness, color: RED } },
    ],
    [
      'only the brightness on the tab for scenes',
      { lamp: lampWithScene, tab: LampColorMode.SCENE, sent: { brightness } },
    ],
  ])('sends %s', async (_, { lamp, tab, sent }) => {
    home.report('lamp', lamp);
    home.show(<BrightnessControl localDeviceId="lamp" lampMode={tab} />);
    await pressPageUp();
    expect(home.takeChanges()).toEqual([{ to: 'lamp', ...sent, transitionTime }]);
  });

  describe('on the colour tab, also saves the light that the lamp really has', () => {
    const ACTIVE_COLOR = 'colorPresets[2]';
    const ACTIVE_WHITE = 'temperaturePresets[4]';
    beforeEach(() => activatePresets({ color: 2, white: 4 }));

    it.each<[string, { lamp: DeviceState; saved: Record<string, LampPreset> }]>([
      [
        'in the active colour preset if the lamp is coloured',
        { lamp: redLamp, saved: { [ACTIVE_COLOR]: { mode: 'rgb', color: RED, brightness } } },
      ],
      [
        'in the active white preset if the lamp is white',
        { lamp: whiteLamp, saved: { [ACTIVE_WHITE]: { mode: 'cct', temperature: 3000, brightness } } },
      ],
      [
        'as a white of 2700 K if the lamp has reported no light',
        { lamp: {}, saved: { [ACTIVE_WHITE]: { mode: 'cct', temperature: 2700, brightness } } },
      ],
      ['in no preset if the lamp plays a scene', { lamp: lampWithScene, saved: {} }],
    ])('%s', async (_, { lamp, saved }) => {
      home.report('lamp', lamp);
      home.show(<BrightnessControl localDeviceId="lamp" lampMode={LampColorMode.RGB} />);
      await pressPageUp();
      expect(getChangedPresets()).toEqual(saved);
    });
  });
});

describe('a lamp at 0 percent', () => {
  beforeEach(() => {
    home.addDevice('lamp', { brightness: { percentage: 0 } });
    home.connect('lamp', { status: 'connecting' });
    home.show(<BrightnessControl localDeviceId="lamp" />);
  });

  it('is shown at 1 percent', async () => {
    await expect.element(slider).toHaveTextContent('1%');
  });

  it('is set to 1 percent when it is connected, without a change of its presets', async () => {
    await expect.element(slider).toBeVisible();
    expect(home.takeChanges()).toEqual([]);

    await connectLamp();

    expect(home.takeChanges()).toEqual([{ to: 'lamp', brightness: { percentage: 1 }, transitionTime }]);
    expect(getChangedPresets()).toEqual({});
  });

  it('is not set a second time if it reports 0 percent again before it has applied the change', async () => {
    await connectLamp();
    home.takeChanges();

    await changeAndDraw(() => home.report('lamp', { brightness: { percentage: 0 }, status: 'on' }));

    expect(home.takeChanges()).toEqual([]);
    expect(getChangedPresets()).toEqual({});
  });

  async function connectLamp(): Promise<void> {
    await changeAndDraw(() => home.connect('lamp'));
    await expect.element(slider).not.toHaveAttribute('aria-disabled');
  }
});

describe('a lamp out of reach', () => {
  beforeEach(async () => {
    home.addDevice('lamp', { status: 'on', mode: 'rgb', color: RED, brightness: { percentage: 50 } });
    home.show(<BrightnessControl localDeviceId="lamp" />);
    await expect.poll(isSliderRed).toBe(true);

    home.connect('lamp', { status: 'unreachable' });
  });

  it('is shown without its colour, as if it were off', async () => {
    await expect.poll(isSliderRed).toBe(false);
  });

  it('can’t be dimmed', async () => {
    await expect.element(slider).toHaveAttribute('aria-disabled', 'true');
    await pressPageUp();
    expect(home.takeChanges()).toEqual([]);
  });
});

it('screen readers call the control of a lamp without a name "Brightness"', async () => {
  home.addDevice('lamp', {}, { name: undefined });
  home.show(<BrightnessControl localDeviceId="lamp" />);
  await expect.element(slider).toHaveAccessibleName('Brightness');
});

/** Activates one colour preset and one white preset of the lamp, by their places in the lists. */
function activatePresets({ color, white }: { color: number; white: number }): void {
  const { setDeviceState } = deviceActions;
  home.store.dispatch(setDeviceState({ localDeviceId: 'lamp', key: RGB_STATE_KEY, state: color }));
  home.store.dispatch(setDeviceState({ localDeviceId: 'lamp', key: CCT_STATE_KEY, state: white }));
}

function isSliderRed(): boolean {
  return slider.element().querySelector('stop[stop-color="#ff0000"]') !== null;
}
