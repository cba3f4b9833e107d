import { Text } from 'react-native';
import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { rgbToHex } from '#/core/colors/colorTexts';
import { themes } from '#/core/themes/themes';
import { effectActions } from '#/devices/effects/effectsSlice';
import { openTestControls } from '../testing/openTestControls';
import { useGroupColorByColorMode } from './useGroupColorByColorMode';

const red = { mode: 'rgb', color: { red: 255, green: 0, blue: 0 } };
const blue = { mode: 'rgb', color: { red: 0, green: 0, blue: 255 } };
const almostRed = { mode: 'rgb', color: { red: 255, green: 0, blue: 9 } };
const whiteThatWasRed = { ...red, mode: 'cct' };
const greenEffect = { id: 301, label: 'Green', colors: ['#ffffff', '#00ff00'], commands: '' };
const greenScene = { mode: 'cmd', active_scene: '301' };
/** Stands for lamps that have no colour in common. */
const GREY = themes[0]!.colors.disabled.toLowerCase();
const WHITE_OF_3000_K = '#ffb16e';

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  home.store.dispatch(effectActions.addEffect(greenEffect));
});

interface GroupOfLamps {
  left: DeviceState;
  /** By default, the same as `left`. */
  right?: DeviceState;
  color: string;
}

it.each<[string, GroupOfLamps]>([
  ['in the colour that its lamps share', { left: red, color: '#ff0000' }],
  ['in grey if its colours differ a little', { left: red, right: almostRed, color: GREY }],
  ['in grey if one of its lamps has turned white', { left: red, right: whiteThatWasRed, color: GREY }],
  [
    'in the mean of its whites',
    {
      left: { mode: 'cct', temperature: 2700 },
      right: { mode: 'cct', temperature: 3300 },
      color: WHITE_OF_3000_K,
    },
  ],
  [
    'as if a lamp that has reported no white had 2700 K',
    { left: { mode: 'cct' }, right: { mode: 'cct', temperature: 3300 }, color: WHITE_OF_3000_K },
  ],
  ['in the last colour of its scene', { left: greenScene, color: '#00ff00' }],
  [
    'in grey if its lamps play different scenes',
    { left: greenScene, right: { mode: 'cmd', active_scene: '117' }, color: GREY },
  ],
  ['in grey if its scene has ended', { left: { mode: 'cmd', active_scene: '0' }, color: GREY }],
  [
    'without a colour if the app doesn’t know its scene',
    {
      left: { mode: 'cmd', active_scene: '999' },
      color: 'no colour',
    },
  ],
])('a group is shown %s', async (_, { left, right = left, color }) => {
  showGroup({ left, right });
  await expectColor(color);
});

describe('a lamp out of reach', () => {
  it('doesn’t count', async () => {
    showGroup({ red, blue });
    await expectColor(GREY);

    home.setConnection('blue', { status: 'unreachable' });

    await expectColor('#ff0000');
  });

  it('leaves its group grey if no other lamp is connected', async () => {
    showGroup({ red });
    await expectColor('#ff0000');

    home.setConnection('red', { status: 'unreachable' });

    await expectColor(GREY);
  });
});

/** Shows the colour of a group of these lamps. */
function showGroup(lamps: Record<string, DeviceState>): void {
  for (const [id, state] of Object.entries(lamps)) home.addDevice(id, state);
  home.addGroup('group', Object.keys(lamps));
  home.show(<GroupColor />);
}

async function expectColor(color: string): Promise<void> {
  await expect.element(page.getByText(color)).toBeVisible();
}

function GroupColor() {
  return <Text>{rgbToHex(useGroupColorByColorMode('group')) ?? 'no colour'}</Text>;
}
