import type { ComponentProps } from 'react';
import { expect } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { customColors } from '#/core/appConfig/customColors';
import { customTemperatures } from '#/core/appConfig/customTemperatures';
import { isDeepEqual } from '#/core/isDeepEqual';
import { openTestControls } from '../../testing/openTestControls';
import { Color, ColorControl, ColorGroup, ColorGroupControl } from '../ColorControls';
import {
  ColorTemperature,
  ColorTemperatureControl,
  ColorTemperatureGroup,
  ColorTemperatureGroupControl,
} from '../ColorTemperatureControls';
import { getPresetBySlot } from '../presetsSlice';
import { mouseOn } from './gestures';
import { OpenedTab } from './OpenedTab';

const lime = customColors.find(({ id }) => id === 307)!;
const white = customTemperatures.find(({ kelvin }) => kelvin === 4000)!;

/** A control on a tab, which counts the changes of the control. */
type Control = ComponentProps<typeof OpenedTab>['children'];

interface LightControl {
  /** The control for the lamp "left". */
  'left lamp': Control;
  /** The control for the group of "left" and "right". */
  group: Control;
  /** Chooses the light with the control that is shown. */
  choose(): Promise<void>;
  /** The chosen light, as it is sent to lamps. */
  light: object;
  /** The mode that lamps need for this light. */
  mode: 'rgb' | 'cct';
}

const lightControls = {
  'colour wheel': {
    'left lamp': (tab) => <Color localDeviceId="left" {...tab} />,
    group: (tab) => <ColorGroup deviceGroupId="both" {...tab} />,
    choose: tapPink,
    light: { color: { red: 255, green: 128, blue: 128 } },
    mode: 'rgb',
  },
  'tile for lime': {
    'left lamp': (tab) => <ColorControl localDeviceId="left" color={lime} {...tab} />,
    group: (tab) => <ColorGroupControl deviceGroupId="both" color={lime} {...tab} />,
    choose: pressTile,
    light: { color: { red: 0, green: 255, blue: 0 } },
    mode: 'rgb',
  },
  'slider for whites': {
    'left lamp': (tab) => <ColorTemperature localDeviceId="left" {...tab} />,
    group: (tab) => <ColorTemperatureGroup deviceGroupId="both" {...tab} />,
    choose: moveToColdestWhite,
    light: { temperature: 6500 },
    mode: 'cct',
  },
  'tile for 4000 K': {
    'left lamp': (tab) => <ColorTemperatureControl localDeviceId="left" temperature={white} {...tab} />,
    group: (tab) => <ColorTemperatureGroupControl deviceGroupId="both" temperature={white} {...tab} />,
    choose: pressTile,
    light: { temperature: 4000 },
    mode: 'cct',
  },
} satisfies Record<string, LightControl>;

interface Shown {
  control: keyof typeof lightControls;
  of: 'left lamp' | 'group';
  /** The brightness of the lamps, in percent. */
  brightness?: number;
}

/** Opens a home in which the lamps "left" and "right" play a scene, and shows a control of one lamp or of both. */
export async function startScene({ control, of: target, brightness = 100 }: Shown) {
  const home = openTestControls();
  const playingScene = { mode: 'cmd', active_scene: '117', brightness: { percentage: brightness } };
  home.addDevice('left', playingScene);
  home.addDevice('right', playingScene);
  home.addGroup('both', ['left', 'right']);

  const { choose, light, mode, [target]: draw }: LightControl = lightControls[control];
  home.show(<OpenedTab>{draw}</OpenedTab>);
  await expect.element(page.getByRole('slider').or(page.getByRole('button')).first()).toBeVisible();

  const messages = {
    'new mode and light': { mode, ...light },
    'new mode and light, with a fade of 600 ms': { mode, ...light, transitionTime: 600 },
    'new light': light,
    'new light, with a fade of 600 ms': { ...light, transitionTime: 600 },
    'end of scene': { active_scene: '0' },
  };

  return {
    userChoosesLight: choose,
    /** Describes what was sent to the lamps since the last call. Throws if anything else was sent. */
    takeMessages: (): string[] =>
      home.takeChanges().map(({ to, ...change }) => {
        const known = Object.entries(messages).find(([, message]) => isDeepEqual(message, change));
        if (!known) throw new Error(`Unexpected message to the ${to} lamp: ${JSON.stringify(change)}`);
        return `${to} lamp: ${known[0]}`;
      }),
    /** Describes the preset that is active until the user chooses another one. Throws if it has another light. */
    readActivePreset(): string {
      const preset = getPresetBySlot(0, mode)(home.store.getState());
      const percentage = preset?.brightness?.percentage;
      expect(preset).toEqual({ mode, ...light, brightness: { percentage } });
      return `new light at ${percentage} percent`;
    },
  };
}

async function tapPink(): Promise<void> {
  // The wheel is 240 pixels wide. Pink is half-way between the white centre and red, which is at the right.
  const pink = [180, 120] as const;
  const mouse = mouseOn(page.getByRole('slider', { name: 'Color' }));
  mouse.press(...pink);
  mouse.release(...pink);
}

function pressTile(): Promise<void> {
  return page.getByRole('button').click();
}

async function moveToColdestWhite(): Promise<void> {
  (page.getByRole('slider').element() as HTMLElement).focus();
  await userEvent.keyboard('{End}');
}
