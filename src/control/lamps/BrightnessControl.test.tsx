import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { deviceActions } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { openTestControls } from '../testing/openTestControls';
import { BrightnessControl } from './BrightnessControl';
import { CCT_STATE_KEY, RGB_STATE_KEY } from './presetSlots';
import type { LampPreset } from './presetsSlice';
import { getChangedPresets } from './testing/changedPresets';

const RED = { red: 255, green: 0, blue: 0 };
const fade = { transitionTime: 200 };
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

describe('dimming a lamp', () => {
  interface Case {
    lamp: DeviceState;
    /** The tab that the control is on. Missing on tiles. */
    tab?: LampColorMode;
    /** What is sent together with the brightness. */
    sent: DeviceState;
    changedPresets: Record<string, LampPreset>;
  }
  const brightness = { percentage: 60 };

  it.each<[string, Case]>([
    [
      'saves a colour in the lamp’s colour preset',
      {
        lamp: { mode: 'rgb', color: RED },
        sent: {},
        changedPresets: { 'colorPresets[2]': { mode: 'rgb', color: RED, brightness } },
      },
    ],
    [
      'saves a white in the lamp’s temperature preset',
      {
        lamp: { mode: 'cct' },
        sent: {},
        changedPresets: { 'temperaturePresets[4]': { mode: 'cct', temperature: 2700, brightness } },
      },
    ],
    [
      'on the temperature tab also sends the white',
      {
        lamp: { mode: 'cct', temperature: 3000 },
        tab: LampColorMode.CCT,
        sent: { temperature: 3000 },
        changedPresets: { 'temperaturePresets[4]': { mode: 'cct', temperature: 3000, brightness } },
      },
    ],
    [
      'on the colour tab also sends the colour, even if the lamp is white',
      {
        lamp: { mode: 'cct', temperature: 3000, color: RED },
        tab: LampColorMode.RGB,
        sent: { color: RED },
        changedPresets: { 'temperaturePresets[4]': { mode: 'cct', temperature: 3000, brightness } },
      },
    ],
    [
      'while it plays a scene changes no preset',
      {
        lamp: { mode: 'cmd', active_scene: '117' },
        tab: LampColorMode.SCENE,
        sent: {},
        changedPresets: {},
      },
    ],
  ])('%s', async (_, { lamp, tab, sent, changedPresets }) => {
    home.addDevice('lamp', { ...lamp, brightness: { percentage: 50 } });
    choosePreset(RGB_STATE_KEY, 2);
    choosePreset(CCT_STATE_KEY, 4);
    home.show(<BrightnessControl localDeviceId="lamp" lampMode={tab} />);

    await pressPageUp();

    expect(home.takeSent()).toEqual([['lamp', { type: 'request', ...sent, brightness }, fade]]);
    expect(getChangedPresets()).toEqual(changedPresets);
  });

  const choosePreset = (key: string, state: number) =>
    home.store.dispatch(deviceActions.setDeviceState({ localDeviceId: 'lamp', key, state }));
});

it('a lamp at 0 percent is set to 1 percent, once and without changing a preset', async () => {
  home.addDevice('lamp', { brightness: { percentage: 0 } });
  home.connect('lamp', { status: 'connecting' });
  home.show(<BrightnessControl localDeviceId="lamp" />);
  await expect.element(slider).toHaveTextContent('1%');

  home.connect('lamp');
  await expect.element(slider).not.toHaveAttribute('aria-disabled');
  home.report('lamp', { brightness: { percentage: 0 }, status: 'on' });

  expect(home.takeSent()).toEqual([['lamp', { type: 'request', brightness: { percentage: 1 } }, fade]]);
  expect(getChangedPresets()).toEqual({});
});

it('a lamp out of reach is shown as off, and can’t be dimmed', async () => {
  home.addDevice('lamp', { status: 'on', mode: 'rgb', color: RED, brightness: { percentage: 50 } });
  home.show(<BrightnessControl localDeviceId="lamp" />);
  const isRed = () => slider.element().querySelector('stop[stop-color="#ff0000"]') !== null;
  await expect.poll(isRed).toBe(true);

  home.connect('lamp', { status: 'unreachable' });
  await expect.poll(isRed).toBe(false);

  await pressPageUp();
  expect(home.takeSent()).toEqual([]);
  await expect.element(slider).toHaveAttribute('aria-disabled', 'true');
});

it('screen readers call the control of a lamp without a name "Brightness"', async () => {
  home.addDevice('lamp', {}, { name: undefined });
  home.show(<BrightnessControl localDeviceId="lamp" />);
  await expect.element(slider).toHaveAccessibleName('Brightness');
});
