import { beforeEach, expect, it } from 'vitest';
import type { DeviceState } from '#/communication/messages/deviceState';
import { deviceActions } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { openTestControls } from '../testing/openTestControls';
import { BrightnessControl } from './BrightnessControl';
import { CCT_STATE_KEY, RGB_STATE_KEY } from './presetSlots';
import type { LampPreset } from './presetsSlice';
import { getChangedPresets } from './testing/changedPresets';
import { makeTenPercentBrighter } from './testing/makeTenPercentBrighter';

// Presets are saved lights: colours and whites. Each lamp has an active colour preset and an active white preset, which
// are the last ones that the user has chosen for it. If the user dims the lamp, one of them gets the new brightness.

const RED = { red: 255, green: 0, blue: 0 };
const brightness = { percentage: 60 }; // one step above the lamp's 50 percent

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  home.addDevice('lamp', { brightness: { percentage: 50 } });
  activateColorAndWhitePreset();
});

it.each<[string, { lamp: DeviceState; saved: { activeColor?: LampPreset; activeWhite?: LampPreset } }]>([
  [
    'a coloured lamp saves its brightness in its active colour preset',
    { lamp: { mode: 'rgb', color: RED }, saved: { activeColor: { mode: 'rgb', color: RED, brightness } } },
  ],
  [
    'a white lamp saves its brightness in its active white preset',
    {
      lamp: { mode: 'cct', temperature: 3000, color: RED },
      saved: { activeWhite: { mode: 'cct', temperature: 3000, brightness } },
    },
  ],
  [
    'a lamp that has reported no light saves its brightness with the default white of 2700 K',
    { lamp: {}, saved: { activeWhite: { mode: 'cct', temperature: 2700, brightness } } },
  ],
  [
    'a lamp that plays a scene saves its brightness in no preset',
    { lamp: { mode: 'cmd', active_scene: '117' }, saved: {} },
  ],
])('%s', async (_, { lamp, saved }) => {
  home.report('lamp', lamp);
  // The tab for colours is open, but only the lamp's own light matters.
  home.show(<BrightnessControl localDeviceId="lamp" lampMode={LampColorMode.RGB} />);

  await makeTenPercentBrighter();

  expect(changedPresets()).toEqual(saved);
});

/** Activates a preset of each list, by its place there. */
function activateColorAndWhitePreset(): void {
  const { setDeviceState } = deviceActions;
  home.store.dispatch(setDeviceState({ localDeviceId: 'lamp', key: RGB_STATE_KEY, state: 2 }));
  home.store.dispatch(setDeviceState({ localDeviceId: 'lamp', key: CCT_STATE_KEY, state: 4 }));
}

/** Returns all presets that have changed. Those that aren't active keep their place as their name. */
function changedPresets() {
  const {
    'colorPresets[2]': activeColor,
    'temperaturePresets[4]': activeWhite,
    ...others
  } = getChangedPresets();
  return { activeColor, activeWhite, ...others };
}
