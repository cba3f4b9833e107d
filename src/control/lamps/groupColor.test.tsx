import { Text } from 'react-native';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { rgbToHex } from '#/core/colors/colorTexts';
import { themes } from '#/core/themes/themes';
import { openTestControls } from '../testing/openTestControls';
import { useGroupColorByColorMode } from './useGroupColorByColorMode';

const GREY = themes[0]!.colors.disabled.toLowerCase();
const WHITE_3000_K = '#ffb16e';

const red = { mode: 'rgb', color: { red: 255, green: 0, blue: 0 } };
const pink = { mode: 'rgb', color: { red: 255, green: 0, blue: 9 } };
const playScene = (id: string) => ({ mode: 'cmd', active_scene: id });

it.each<[string, { lamps: DeviceState[]; color: string }]>([
  ['the colour of its lamps', { lamps: [red, red], color: '#ff0000' }],
  ['grey if the lamps have different colours', { lamps: [red, pink], color: GREY }],
  ['grey if the lamps are in different modes', { lamps: [red, { ...red, mode: 'cct' }], color: GREY }],
  [
    'the mean of different whites',
    {
      lamps: [
        { mode: 'cct', temperature: 2700 },
        { mode: 'cct', temperature: 3300 },
      ],
      color: WHITE_3000_K,
    },
  ],
  [
    'the mean with 2700 K for a lamp that has reported no white',
    { lamps: [{ mode: 'cct' }, { mode: 'cct', temperature: 3300 }], color: WHITE_3000_K },
  ],
  ['the colour of a scene', { lamps: [playScene('117'), playScene('117')], color: '#00ff00' }],
  ['grey if the lamps play different scenes', { lamps: [playScene('117'), playScene('118')], color: GREY }],
  ['grey if the scene has ended', { lamps: [playScene('0'), playScene('0')], color: GREY }],
  ['missing if the app doesn’t know the scene', { lamps: [playScene('999')], color: 'no colour' }],
  ['grey if no lamp is within reach', { lamps: [], color: GREY }],
])('the colour of a group is %s', async (_, { lamps, color }) => {
  const home = openTestControls();
  home.addDevice('away', red);
  home.connect('away', { status: 'unreachable' });
  const ids = lamps.map((state, index) => {
    home.addDevice(`lamp-${index}`, state);
    return `lamp-${index}`;
  });
  home.addGroup('group', ['away', ...ids]);

  home.show(<GroupColor />);

  await expect.element(page.getByText(color)).toBeVisible();
});

function GroupColor() {
  return <Text>{rgbToHex(useGroupColorByColorMode('group')) ?? 'no colour'}</Text>;
}
