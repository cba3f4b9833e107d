import { expect, it } from 'vitest';
import type { DeviceState } from '#/communication/messages/deviceState';
import { LampColorMode } from '#/devices/lampColorMode';
import { openTestControls } from '../testing/openTestControls';
import { BrightnessGroupControl } from './BrightnessGroupControl';
import { getChangedPresets } from './testing/changedPresets';
import { makeTenPercentBrighter } from './testing/makeTenPercentBrighter';

// Users choose the light of a group from two lists of presets: colours and whites. If the user then changes the
// brightness of the group, the app saves the group's light in the preset that was last chosen.

/** In these tests, the user hasn't chosen a preset yet, so the first colour counts as chosen. It is a blue. */
const CHOSEN_COLOR = 'colorPresets[0]';
const CHOSEN_BLUE = { red: 2, green: 52, blue: 255 };

const red = { red: 255, green: 0, blue: 0 };
const green = { red: 0, green: 255, blue: 0 };

/** Changes the brightness of a group of two lamps from 50 to 60 percent. Returns all presets that have changed. */
async function makeBrighter(left: DeviceState, right: DeviceState) {
  const home = openTestControls();
  home.addDevice('left', { ...left, brightness: { percentage: 50 } });
  home.addDevice('right', { ...right, brightness: { percentage: 50 } });
  home.addGroup('both', ['left', 'right']);
  home.show(<BrightnessGroupControl entityId="both" lampMode={LampColorMode.RGB} />); // on the tab for colours
  await makeTenPercentBrighter();
  expect(home.takeChanges()).toHaveLength(2); // one for each lamp
  return getChangedPresets();
}

it('the chosen preset gets the colour and brightness of two red lamps', async () => {
  const changedPresets = await makeBrighter({ mode: 'rgb', color: red }, { mode: 'rgb', color: red });

  expect(changedPresets).toEqual({
    [CHOSEN_COLOR]: { mode: 'rgb', color: red, brightness: { percentage: 60 } },
  });
});

it('the chosen preset only gets the brightness of a red lamp and a green one, and stays blue', async () => {
  const changedPresets = await makeBrighter({ mode: 'rgb', color: red }, { mode: 'rgb', color: green });

  expect(changedPresets).toEqual({
    [CHOSEN_COLOR]: { mode: 'rgb', color: CHOSEN_BLUE, brightness: { percentage: 60 } },
  });
});

it('no preset changes for a red lamp and a white one, because a preset is either a colour or a white', async () => {
  const changedPresets = await makeBrighter({ mode: 'rgb', color: red }, { mode: 'cct', temperature: 3000 });

  expect(changedPresets).toEqual({});
});
