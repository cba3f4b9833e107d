import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { LampColorMode } from '#/devices/lampColorMode';
import { openTestControls } from '../testing/openTestControls';
import { BrightnessControl } from './BrightnessControl';
import { getChangedPresets } from './testing/changedPresets';
import { makeTenPercentBrighter } from './testing/makeTenPercentBrighter';

const RED = { red: 255, green: 0, blue: 0 };
/** How long the lamp takes to change its brightness, in milliseconds. */
const transitionTime = 200;
const slider = page.getByRole('slider');

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

// The slider is on a lamp's tile, and on its tabs for whites, colours and scenes. A lamp turns white or coloured when it
// gets a white or a colour, so these two tabs send theirs with the brightness.
describe('when the user changes the brightness from 50 to 60 percent,', () => {
  const brightness = { percentage: 60 };
  /** Tiles have no tabs. */
  const TILE = undefined;
  const whiteLampThatWasRed = { mode: 'cct', temperature: 3000, color: RED };

  it.each<[string, { lamp: DeviceState; tab?: LampColorMode; sent: DeviceState }]>([
    [
      'the tile sends only the brightness',
      { lamp: { mode: 'rgb', color: RED }, tab: TILE, sent: { brightness } },
    ],
    [
      'the tab for whites also sends the lamp’s white',
      { lamp: whiteLampThatWasRed, tab: LampColorMode.CCT, sent: { brightness, temperature: 3000 } },
    ],
    [
      'the tab for colours also sends the lamp’s last colour',
      { lamp: whiteLampThatWasRed, tab: LampColorMode.RGB, sent: { brightness, color: RED } },
    ],
    [
      'the tab for scenes sends only the brightness',
      { lamp: { mode: 'cmd', active_scene: '117' }, tab: LampColorMode.SCENE, sent: { brightness } },
    ],
  ])('%s', async (_, { lamp, tab, sent }) => {
    home.addDevice('lamp', { brightness: { percentage: 50 }, ...lamp });
    home.show(<BrightnessControl localDeviceId="lamp" lampMode={tab} />);

    await makeTenPercentBrighter();

    expect(home.takeChanges()).toEqual([{ to: 'lamp', ...sent, transitionTime }]);
  });
});

// A lamp that is on at 0 percent looks broken, so the app never leaves it there.
describe('a lamp at 0 percent', () => {
  beforeEach(async () => {
    home.addDevice('lamp', { mode: 'cct', temperature: 3000, brightness: { percentage: 0 } });
    setConnectionStatus('connecting');
    home.show(<BrightnessControl localDeviceId="lamp" />);
    await expect.element(slider).toBeVisible();
  });

  it('is shown at 1 percent', async () => {
    await expect.element(slider).toHaveTextContent('1%');
  });

  it('is set to 1 percent as soon as it is connected', async () => {
    expect(home.takeChanges()).toEqual([]);

    await finishConnecting();

    expect(home.takeChanges()).toEqual([{ to: 'lamp', brightness: { percentage: 1 }, transitionTime }]);
  });

  it('is not set to 1 percent again if it reports 0 percent before it has applied the change', async () => {
    await finishConnecting();
    home.takeChanges();

    await changeAndDraw(() => home.report('lamp', { brightness: { percentage: 0 }, status: 'on' }));

    expect(home.takeChanges()).toEqual([]);
  });

  // Presets store the light that the user sets, with its brightness.
  it('keeps its presets, because the user hasn’t changed its brightness', async () => {
    await finishConnecting();
    await changeAndDraw(() => home.report('lamp', { brightness: { percentage: 0 }, status: 'on' }));

    expect(getChangedPresets()).toEqual({});
  });

  async function finishConnecting(): Promise<void> {
    await changeAndDraw(() => setConnectionStatus('connected'));
    await expect.element(slider).not.toHaveAttribute('aria-disabled');
  }
});

describe('a lamp out of reach', () => {
  beforeEach(async () => {
    home.addDevice('lamp', { status: 'on', mode: 'rgb', color: RED, brightness: { percentage: 50 } });
    home.show(<BrightnessControl localDeviceId="lamp" />);
    await expect.poll(isSliderRed).toBe(true);

    setConnectionStatus('unreachable');
  });

  it('is shown without its colour, as if it were off', async () => {
    await expect.poll(isSliderRed).toBe(false);
  });

  it('can’t be dimmed', async () => {
    await expect.element(slider).toHaveAttribute('aria-disabled', 'true');
    await makeTenPercentBrighter();
    expect(home.takeChanges()).toEqual([]);
  });
});

it('screen readers call the control of a lamp without a name "Brightness"', async () => {
  home.addDevice('lamp', {}, { name: undefined });
  home.show(<BrightnessControl localDeviceId="lamp" />);
  await expect.element(slider).toHaveAccessibleName('Brightness');
});

function setConnectionStatus(status: 'connecting' | 'connected' | 'unreachable'): void {
  home.connect('lamp', { status });
}

function isSliderRed(): boolean {
  return slider.element().querySelector('stop[stop-color="#ff0000"]') !== null;
}
