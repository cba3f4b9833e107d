import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { rgbToHex } from '#/core/colors/colorTexts';
import { themes } from '#/core/themes/themes';
import { openTestControls } from '../testing/openTestControls';
import { useGroupColorByColorMode } from './useGroupColorByColorMode';

vi.mock('#/communication/cloud/socket/socket');

const GroupColor = () => <Text>{rgbToHex(useGroupColorByColorMode('g')) ?? 'none'}</Text>;

const GREY = themes[0]!.colors.disabled.toLowerCase();
const red = { red: 255, green: 0, blue: 0 };

test.each<[string, DeviceState[], color: string]>([
  [
    'different whites',
    [
      { mode: 'cct', temperature: 2700 },
      { mode: 'cct', temperature: 3300 },
    ],
    '#ffb16e',
  ],
  ['an unreported white', [{ mode: 'cct' }, { mode: 'cct', temperature: 3300 }], '#ffb16e'],
  [
    'one colour',
    [
      { mode: 'rgb', color: red },
      { mode: 'rgb', color: { ...red } },
    ],
    '#ff0000',
  ],
  [
    'two colours',
    [
      { mode: 'rgb', color: red },
      { mode: 'rgb', color: { ...red, blue: 9 } },
    ],
    GREY,
  ],
  [
    'two modes',
    [
      { mode: 'rgb', color: red },
      { mode: 'cct', color: red },
    ],
    GREY,
  ],
  [
    'one scene',
    [
      { mode: 'cmd', active_scene: '117' },
      { mode: 'cmd', active_scene: '117' },
    ],
    '#00ff00',
  ],
  [
    'two scenes',
    [
      { mode: 'cmd', active_scene: '117' },
      { mode: 'cmd', active_scene: '118' },
    ],
    GREY,
  ],
  [
    'no scene',
    [
      { mode: 'cmd', active_scene: '0' },
      { mode: 'cmd', active_scene: '0' },
    ],
    GREY,
  ],
  ['an unknown scene', [{ mode: 'cmd', active_scene: '999' }], 'none'],
  ['no connected lamps', [], GREY],
])('the colour of a group with %s', async (_, states, color) => {
  const home = openTestControls();
  home.addDevice('away', { mode: 'rgb', color: red });
  home.connect('away', { status: 'unreachable' });
  for (const [index, state] of states.entries()) home.addDevice(String(index), state);
  home.addGroup('g', ['away', ...states.keys()].map(String));
  home.show(<GroupColor />);
  await expect.element(page.getByText(color)).toBeVisible();
});
