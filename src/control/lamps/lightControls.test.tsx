import type { ReactNode } from 'react';
import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { customColors } from '#/core/appConfig/customColors';
import { customTemperatures } from '#/core/appConfig/customTemperatures';
import { pressKey } from '#/ui/testing/pressKey';
import { mouseOn } from '../testing/gestures';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { Color, ColorControl, ColorGroup, ColorGroupControl } from './ColorControls';
import {
  ColorTemperature,
  ColorTemperatureControl,
  ColorTemperatureGroup,
  ColorTemperatureGroupControl,
} from './ColorTemperatureControls';
import type { ChangeCounter } from './changeCounter';
import { getPresetBySlot } from './presetsSlice';
import { OpenedTab } from './testing/OpenedTab';

// The lamps "left" and "right" are playing a scene when the user opens a tab, and chooses a colour or a white twice. Lamps
// have separate modes for scenes, colours and whites, so the first choice also sets the new mode, and ends the scene. The
// light is saved as a preset, so that the user can choose it again later.

const lime = customColors.find(({ id }) => id === 307)!;
const white = customTemperatures.find(({ kelvin }) => kelvin === 4000)!;
const pressTile = () => page.getByRole('button').click();
const slider = page.getByRole('slider');

interface LightControl {
  forLeftLamp(tab: ChangeCounter): ReactNode;
  forGroup(tab: ChangeCounter): ReactNode;
  /** Chooses the light with the control. */
  choose(): Promise<void>;
  mode: 'rgb' | 'cct';
  light: object;
}

describe.each<[string, LightControl]>([
  [
    'on the colour wheel',
    {
      forLeftLamp: (tab) => <Color localDeviceId="left" {...tab} />,
      forGroup: (tab) => <ColorGroup deviceGroupId="both" {...tab} />,
      choose: tapPink,
      mode: 'rgb',
      light: { color: { red: 255, green: 128, blue: 128 } },
    },
  ],
  [
    'with the tile for lime',
    {
      forLeftLamp: (tab) => <ColorControl localDeviceId="left" color={lime} {...tab} />,
      forGroup: (tab) => <ColorGroupControl deviceGroupId="both" color={lime} {...tab} />,
      choose: pressTile,
      mode: 'rgb',
      light: { color: { red: 0, green: 255, blue: 0 } },
    },
  ],
  [
    'with the slider for whites',
    {
      forLeftLamp: (tab) => <ColorTemperature localDeviceId="left" {...tab} />,
      forGroup: (tab) => <ColorTemperatureGroup deviceGroupId="both" {...tab} />,
      choose: () => pressKey(slider, '{End}'), // the coldest white
      mode: 'cct',
      light: { temperature: 6500 },
    },
  ],
  [
    'with the tile for 4000 K',
    {
      forLeftLamp: (tab) => <ColorTemperatureControl localDeviceId="left" temperature={white} {...tab} />,
      forGroup: (tab) => <ColorTemperatureGroupControl deviceGroupId="both" temperature={white} {...tab} />,
      choose: pressTile,
      mode: 'cct',
      light: { temperature: 4000 },
    },
  ],
])('a light that the user chooses %s', (_, { forLeftLamp, forGroup, choose, mode, light }) => {
  const NO_SCENE = '0';
  const brightness = { percentage: 30 };

  let home: TestControls;
  beforeEach(() => {
    home = openTestControls();
    home.addDevice('left', { mode: 'cmd', active_scene: '117', brightness });
    home.addDevice('right', { mode: 'cmd', active_scene: '117', brightness });
    home.addGroup('both', ['left', 'right']);
  });

  it('is sent to a lamp, at first with its new mode', async () => {
    const transitionTime = 600; // The lamp fades to its new light, in milliseconds. Groups change at once.
    home.show(<OpenedTab>{forLeftLamp}</OpenedTab>);

    await choose();
    expect(home.takeSent()).toEqual([
      { to: 'left', mode, ...light, transitionTime },
      { to: 'left', active_scene: NO_SCENE },
    ]);

    await choose();
    expect(home.takeSent()).toEqual([{ to: 'left', ...light, transitionTime }]);
  });

  it('is sent to all lamps of a group, at first with their new mode', async () => {
    home.show(<OpenedTab>{forGroup}</OpenedTab>);

    await choose();
    expect(home.takeSent()).toEqual([
      { to: 'left', mode, ...light },
      { to: 'right', mode, ...light },
      { to: 'left', active_scene: NO_SCENE },
      { to: 'right', active_scene: NO_SCENE },
    ]);

    await choose();
    expect(home.takeSent()).toEqual([
      { to: 'left', ...light },
      { to: 'right', ...light },
    ]);
  });

  it.each([
    ['a lamp', { control: forLeftLamp }],
    ['a group', { control: forGroup }],
  ])('is saved as a preset when it is chosen for %s', async (_, { control }) => {
    home.show(<OpenedTab>{control}</OpenedTab>);

    await choose();

    // Until the user chooses another preset, the first one of each mode is active.
    const getActivePreset = getPresetBySlot(0, mode);
    expect(getActivePreset(home.store.getState())).toEqual({ mode, ...light, brightness });
  });
});

async function tapPink(): Promise<void> {
  const PINK = 0.75; // half-way between the white centre of the wheel and red, which is at the right
  mouseOn(slider).press(PINK);
  mouseOn(slider).release(PINK);
}
