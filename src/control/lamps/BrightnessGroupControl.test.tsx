import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { LampColorMode } from '#/devices/lampColorMode';
import { pressKey } from '#/ui/testing/pressKey';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { BrightnessGroupControl } from './BrightnessGroupControl';
import { getChangedPresets } from './testing/getChangedPresets';

const red = { red: 255, green: 0, blue: 0 };
const blue = { red: 0, green: 0, blue: 255 };
const transitionTime = 200; // Lamps fade to their new brightness in 200 milliseconds.
const slider = page.getByRole('slider'); // The key PageUp makes the lamps ten percent brighter.

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

describe('the brightness slider of a group of coloured lamps', () => {
  beforeEach(() => {
    home.addDevice('dark', { mode: 'rgb', color: red, brightness: { percentage: 20 } });
    home.addDevice('bright', { mode: 'rgb', color: blue, brightness: { percentage: 60 } });
    home.addDevice('away', { mode: 'rgb', color: red, brightness: { percentage: 99 } });
    home.setConnection('away', { status: 'offline' });
    home.addGroup('lamps', ['dark', 'bright', 'away']);
    home.show(<BrightnessGroupControl entityId="lamps" lampMode={LampColorMode.RGB} />);
  });

  it('shows the mean brightness of the lamps within reach', async () => {
    await expect.element(slider).toHaveTextContent('40%');
  });

  it('sets the lamps to the same brightness, and each keeps its colour', async () => {
    await pressKey(slider, '{PageUp}');

    const brightness = { percentage: 50 };
    expect(home.takeSent()).toEqual([
      { to: 'dark', color: red, brightness, transitionTime },
      { to: 'bright', color: blue, brightness, transitionTime },
    ]);
  });

  it('is disabled when all lamps are out of reach', async () => {
    await expect.element(slider).not.toHaveAttribute('aria-disabled');

    home.setConnection('dark', { status: 'offline' });
    home.setConnection('bright', { status: 'offline' });

    await expect.element(slider).toHaveAttribute('aria-disabled', 'true');
  });
});

// A lamp that gets a colour turns coloured, and a lamp that gets a white turns white. Either ends its scene. So the
// slider may send a lamp only the kind of light that the lamp already has.
describe('in a group of a coloured lamp, a white one, and one with a scene,', () => {
  const brightness = { percentage: 60 };
  beforeEach(() => {
    const light = { color: red, temperature: 3000, brightness: { percentage: 50 } };
    home.addDevice('coloured', { ...light, mode: 'rgb' });
    home.addDevice('white', { ...light, mode: 'cct' });
    home.addDevice('with-scene', { ...light, mode: 'cmd' });
    home.addGroup('lamps', ['coloured', 'white', 'with-scene']);
  });

  it('only the coloured lamp gets a colour from the slider on the tab for colours', async () => {
    home.show(<BrightnessGroupControl entityId="lamps" lampMode={LampColorMode.RGB} />);
    await pressKey(slider, '{PageUp}');

    expect(home.takeSent()).toEqual([
      { to: 'coloured', brightness, transitionTime, color: red },
      { to: 'white', brightness, transitionTime },
      { to: 'with-scene', brightness, transitionTime },
    ]);
  });

  it('only the white lamp gets a white from the slider on the tab for whites', async () => {
    home.show(<BrightnessGroupControl entityId="lamps" lampMode={LampColorMode.CCT} />);
    await pressKey(slider, '{PageUp}');

    expect(home.takeSent()).toEqual([
      { to: 'coloured', brightness, transitionTime },
      { to: 'white', brightness, transitionTime, temperature: 3000 },
      { to: 'with-scene', brightness, transitionTime },
    ]);
  });
});

it('an air purifier gets the colour of its light, whatever its mode', async () => {
  const fanMode = 'general'; // A lamp's mode says whether it is coloured, but that of a purifier is only about its fan.
  const state = { mode: fanMode, color: red, brightness: { percentage: 50 } };
  home.addDevice('purifier', state, { productId: ProductIds.AIR_PUVRA });
  home.addGroup('purifiers', ['purifier']);
  home.show(<BrightnessGroupControl entityId="purifiers" lampMode={LampColorMode.RGB} />);

  await pressKey(slider, '{PageUp}');

  expect(home.takeSent()).toEqual([
    { to: 'purifier', color: red, brightness: { percentage: 60 }, transitionTime },
  ]);
});

// Users choose the light of a group from two lists of presets: colours and whites. If the user then changes the
// brightness of the group, the app saves the group's light in the preset that was last chosen.
describe('the chosen preset of a group whose brightness changes', () => {
  const brightness = { percentage: 60 };
  const redLamp = { mode: 'rgb', color: red };
  const greenLamp = { mode: 'rgb', color: { red: 0, green: 255, blue: 0 } };
  /** The user hasn't chosen a preset yet, so the first colour counts as chosen. */
  const CHOSEN_BLUE = { red: 2, green: 52, blue: 255 };

  it.each([
    ['gets the colour and brightness of two red lamps', { other: redLamp, color: red }],
    ['only gets the brightness of a red lamp and a green one', { other: greenLamp, color: CHOSEN_BLUE }],
  ])('%s', async (_, { other, color }) => {
    await makeGroupBrighter(redLamp, other);

    expect(getChangedPresets(home)).toEqual([
      { list: 'colorPresets', place: 0, mode: 'rgb', color, brightness },
    ]);
  });

  it('stays the same for a red lamp and a white one, because a preset is either a colour or a white', async () => {
    await makeGroupBrighter(redLamp, { mode: 'cct', temperature: 3000 });

    expect(home.takeSent()).toHaveLength(2); // one for each lamp
    expect(getChangedPresets(home)).toEqual([]);
  });

  async function makeGroupBrighter(left: DeviceState, right: DeviceState): Promise<void> {
    home.addDevice('left', { ...left, brightness: { percentage: 50 } });
    home.addDevice('right', { ...right, brightness: { percentage: 50 } });
    home.addGroup('both', ['left', 'right']);
    home.show(<BrightnessGroupControl entityId="both" lampMode={LampColorMode.RGB} />);
    await pressKey(slider, '{PageUp}');
  }
});
