import { expect, it } from 'vitest';
import type { DeviceState } from '#/communication/messages/deviceState';
import { LampColorMode } from '#/devices/lampColorMode';
import { openTestControls } from '../testing/openTestControls';
import { BrightnessControl } from './BrightnessControl';
import { CCT_STATE_KEY, RGB_STATE_KEY } from './presetSlots';
import { getChangedPresets } from './testing/changedPresets';
import { makeTenPercentBrighter } from './testing/makeTenPercentBrighter';

// Users choose the light of a lamp from two lists of presets: colours and whites. If the user then changes the
// brightness of the lamp, the app saves the new brightness in the preset that was last chosen.

/** In these tests, the user last chose this colour and this white for the lamp. */
const LAST_COLOR = 'colorPresets[2]';
const LAST_WHITE = 'temperaturePresets[4]';
const lastChosen = { [RGB_STATE_KEY]: 2, [CCT_STATE_KEY]: 4 };

/** Changes the brightness of a lamp from 50 to 60 percent. Returns all presets that have changed. */
async function makeBrighter(light: DeviceState) {
  const home = openTestControls();
  home.addDevice('lamp', { ...light, brightness: { percentage: 50 } }, { state: lastChosen });
  home.show(<BrightnessControl localDeviceId="lamp" lampMode={LampColorMode.RGB} />); // on the tab for colours
  await makeTenPercentBrighter();
  return getChangedPresets();
}

const red = { red: 255, green: 0, blue: 0 };

it('the brightness of a red lamp is saved in its last colour', async () => {
  const changedPresets = await makeBrighter({ mode: 'rgb', color: red });

  expect(changedPresets).toEqual({
    [LAST_COLOR]: { mode: 'rgb', color: red, brightness: { percentage: 60 } },
  });
});

it('the brightness of a white lamp is saved in its last white, even on the tab for colours', async () => {
  const whiteLampThatWasRed = { mode: 'cct', temperature: 3000, color: red };
  const changedPresets = await makeBrighter(whiteLampThatWasRed);

  expect(changedPresets).toEqual({
    [LAST_WHITE]: { mode: 'cct', temperature: 3000, brightness: { percentage: 60 } },
  });
});

it('a lamp that hasn’t reported its light counts as white, with 2700 K', async () => {
  const changedPresets = await makeBrighter({});

  expect(changedPresets).toEqual({
    [LAST_WHITE]: { mode: 'cct', temperature: 2700, brightness: { percentage: 60 } },
  });
});

it('the brightness of a lamp that plays a scene is not saved', async () => {
  const changedPresets = await makeBrighter({ mode: 'cmd', active_scene: '117' });

  expect(changedPresets).toEqual({});
});
