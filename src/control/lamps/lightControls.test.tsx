import type { ReactNode } from 'react';
import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { customColors } from '#/core/appConfig/customColors';
import { customTemperatures } from '#/core/appConfig/customTemperatures';
import { LampColorMode } from '#/devices/lampColorMode';
import { openTestControls } from '../testing/openTestControls';
import { Color, ColorControl, ColorGroup, ColorGroupControl } from './ColorControls';
import {
  ColorTemperature,
  ColorTemperatureControl,
  ColorTemperatureGroup,
  ColorTemperatureGroupControl,
} from './ColorTemperatureControls';
import { getPresetBySlot } from './presetsSlice';
import { mouseOn } from './testing/gestures';
import { OpenedTab } from './testing/OpenedTab';

interface LightControl {
  /** A tab with the control for the lamp "left". */
  lampTab: ReactNode;
  /** A tab with the control for the group "both". */
  groupTab: ReactNode;
  /** Uses the control. */
  changeLight(): Promise<void>;
  /** The colour or white that the lamps get. */
  light: object;
  /** The mode that the lamps need for this light. */
  mode: LampColorMode;
}

describe.each<[string, LightControl]>([
  ['the colour wheel', colorWheel()],
  ['the tile of a colour', colorTile()],
  ['the slider for whites', whiteSlider()],
  ['the tile of a white', whiteTile()],
])('%s', (_, { lampTab, groupTab, changeLight, light, mode }) => {
  const NO_SCENE = '0';
  const brightness = { percentage: 30 };
  let home: ReturnType<typeof openTestControls>;
  beforeEach(() => {
    home = openTestControls();
    const playingScene = { mode: 'cmd', active_scene: '117', brightness };
    home.addDevice('left', playingScene);
    home.addDevice('right', playingScene);
    home.addGroup('both', ['left', 'right']);
  });

  async function open(tab: ReactNode): Promise<void> {
    home.show(tab);
    await expect.element(page.getByRole('slider').or(page.getByRole('button')).first()).toBeVisible();
  }

  describe('for a lamp', () => {
    const transitionTime = 600; // milliseconds
    beforeEach(() => open(lampTab));

    it('also sets the mode and ends the scene with the first change', async () => {
      await changeLight();

      expect(home.takeChanges()).toEqual([
        { to: 'left', ...light, mode, transitionTime },
        { to: 'left', active_scene: NO_SCENE },
      ]);
    });

    it('sends only the light with the second change', async () => {
      await changeLight();
      home.takeChanges();

      await changeLight();

      expect(home.takeChanges()).toEqual([{ to: 'left', ...light, transitionTime }]);
    });
  });

  // Groups get no transition time.
  describe('for a group', () => {
    beforeEach(() => open(groupTab));

    it('also sets the modes and ends the scenes with the first change', async () => {
      await changeLight();

      expect(home.takeChanges()).toEqual([
        { to: 'left', ...light, mode },
        { to: 'right', ...light, mode },
        { to: 'left', active_scene: NO_SCENE },
        { to: 'right', active_scene: NO_SCENE },
      ]);
    });

    it('sends only the light with the second change', async () => {
      await changeLight();
      home.takeChanges();

      await changeLight();

      expect(home.takeChanges()).toEqual([
        { to: 'left', ...light },
        { to: 'right', ...light },
      ]);
    });
  });

  it.each([
    ['a lamp', lampTab],
    ['a group', groupTab],
  ])('saves the new light of %s, with its brightness, in the active preset', async (_, tab) => {
    await open(tab);
    await changeLight();

    const FIRST_PRESET = 0; // is active until the user chooses another one
    const preset = getPresetBySlot(FIRST_PRESET, mode)(home.store.getState());
    expect(preset).toEqual({ mode, ...light, brightness });
  });
});

// `OpenedTab` passes the number of changes on the tab to its control, so that the control recognises the first one.

function colorWheel(): LightControl {
  return {
    lampTab: <OpenedTab>{(changes) => <Color localDeviceId="left" {...changes} />}</OpenedTab>,
    groupTab: <OpenedTab>{(changes) => <ColorGroup deviceGroupId="both" {...changes} />}</OpenedTab>,
    changeLight: tapPinkOnWheel,
    light: { color: { red: 255, green: 128, blue: 128 } },
    mode: LampColorMode.RGB,
  };
}

function colorTile(): LightControl {
  const lime = customColors.find(({ id }) => id === 307)!;
  return {
    lampTab: (
      <OpenedTab>{(changes) => <ColorControl localDeviceId="left" color={lime} {...changes} />}</OpenedTab>
    ),
    groupTab: (
      <OpenedTab>
        {(changes) => <ColorGroupControl deviceGroupId="both" color={lime} {...changes} />}
      </OpenedTab>
    ),
    changeLight: pressTile,
    light: { color: { red: 0, green: 255, blue: 0 } },
    mode: LampColorMode.RGB,
  };
}

function whiteSlider(): LightControl {
  return {
    lampTab: <OpenedTab>{(changes) => <ColorTemperature localDeviceId="left" {...changes} />}</OpenedTab>,
    groupTab: (
      <OpenedTab>{(changes) => <ColorTemperatureGroup deviceGroupId="both" {...changes} />}</OpenedTab>
    ),
    changeLight: moveSliderToColdestWhite,
    light: { temperature: 6500 },
    mode: LampColorMode.CCT,
  };
}

function whiteTile(): LightControl {
  const white = customTemperatures.find(({ kelvin }) => kelvin === 4000)!;
  return {
    lampTab: (
      <OpenedTab>
        {(changes) => <ColorTemperatureControl localDeviceId="left" temperature={white} {...changes} />}
      </OpenedTab>
    ),
    groupTab: (
      <OpenedTab>
        {(changes) => <ColorTemperatureGroupControl deviceGroupId="both" temperature={white} {...changes} />}
      </OpenedTab>
    ),
    changeLight: pressTile,
    light: { temperature: 4000 },
    mode: LampColorMode.CCT,
  };
}

function pressTile(): Promise<void> {
  return page.getByRole('button').click();
}

async function tapPinkOnWheel(): Promise<void> {
  // The wheel is 240 pixels wide. Pink is half-way between the white centre and red, which is at the right.
  const pink = [180, 120] as const;
  const mouse = mouseOn(page.getByRole('slider', { name: 'Color' }));
  mouse.press(...pink);
  mouse.release(...pink);
}

async function moveSliderToColdestWhite(): Promise<void> {
  (page.getByRole('slider').element() as HTMLElement).focus();
  await userEvent.keyboard('{End}');
}
