import { Text } from 'react-native';
import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { rgbToHex } from '#/core/colors/colorTexts';
import { themes } from '#/core/themes/themes';
import { effectActions } from '#/devices/effects/effectsSlice';
import { openTestControls } from '../testing/openTestControls';
import { useGroupColorByColorMode } from './useGroupColorByColorMode';

/** Stands for lamps that have no colour in common. */
const GREY = themes[0]!.colors.disabled.toLowerCase();

const red = { mode: 'rgb', color: { red: 255, green: 0, blue: 0 } };
const whiteThatWasRed = { ...red, mode: 'cct' }; // lamps also report their last colour
const almostRed = { mode: 'rgb', color: { red: 255, green: 0, blue: 9 } };
const whiteOf = (kelvin: number) => ({ mode: 'cct', temperature: kelvin });
const WHITE_OF_3000_K = '#ffb16e';

const sceneWithNumber = (active_scene: string) => ({ mode: 'cmd', active_scene });
const GREEN_SCENE = sceneWithNumber('301'); // added below
const OTHER_SCENE = sceneWithNumber('117');
const ENDED_SCENE = sceneWithNumber('0');
const UNKNOWN_SCENE = sceneWithNumber('999');

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  const green = { id: 301, label: 'Green', colors: ['#ffffff', '#00ff00'], commands: '' };
  home.store.dispatch(effectActions.addEffect(green));
});

/** Checks the colour of a group of these lamps. The group also has a red lamp out of reach, which must not count. */
async function expectGroupColor(lamps: DeviceState[], color: string): Promise<void> {
  home.addDevice('out-of-reach', red);
  home.connect('out-of-reach', { status: 'unreachable' });
  const ids = lamps.map((_, index) => `lamp-${index}`);
  for (const [index, id] of ids.entries()) home.addDevice(id, lamps[index]!);
  home.addGroup('group', ['out-of-reach', ...ids]);

  home.show(<GroupColor />);

  await expect.element(page.getByText(color)).toBeVisible();
}

describe('a group is shown', () => {
  it.each<[string, { lamps: DeviceState[]; color: string }]>([
    ['in the colour that its lamps share', { lamps: [red, red], color: '#ff0000' }],
    ['in the mean of its whites', { lamps: [whiteOf(2700), whiteOf(3300)], color: WHITE_OF_3000_K }],
    [
      'in the mean of its whites, where an unreported white counts as 2700 K',
      { lamps: [{ mode: 'cct' }, whiteOf(3300)], color: WHITE_OF_3000_K },
    ],
    ['in the last colour of its scene', { lamps: [GREEN_SCENE, GREEN_SCENE], color: '#00ff00' }],
    ['without a colour if the app doesn’t know its scene', { lamps: [UNKNOWN_SCENE], color: 'no colour' }],
  ])('%s', (_, { lamps, color }) => expectGroupColor(lamps, color));

  it.each<[string, DeviceState[]]>([
    ['its lamps have different colours', [red, almostRed]],
    ['one of its lamps is red, and the other one white', [red, whiteThatWasRed]],
    ['its lamps play different scenes', [GREEN_SCENE, OTHER_SCENE]],
    ['its scene has ended', [ENDED_SCENE, ENDED_SCENE]],
    ['no lamp is within reach', []], // except for the red one out of reach
  ])('in grey if %s', (_, lamps) => expectGroupColor(lamps, GREY));
});

function GroupColor() {
  return <Text>{rgbToHex(useGroupColorByColorMode('group')) ?? 'no colour'}</Text>;
}
