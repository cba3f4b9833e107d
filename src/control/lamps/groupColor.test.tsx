import { Text } from 'react-native';
import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { rgbToHex } from '#/core/colors/colorTexts';
import { themes } from '#/core/themes/themes';
import { effectActions } from '#/devices/effects/effectsSlice';
import { openTestControls } from '../testing/openTestControls';
import { useGroupColorByColorMode } from './useGroupColorByColorMode';

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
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

const red = { mode: 'rgb', color: { red: 255, green: 0, blue: 0 } };
const blue = { mode: 'rgb', color: { red: 0, green: 0, blue: 255 } };
/** Stands for lamps that have no colour in common. */
const GREY = themes[0]!.colors.disabled.toLowerCase();

describe('a group of coloured lamps is shown', () => {
  it('in the colour that its lamps share', async () => {
    showGroup({ left: red, right: red });
    await expectColor('#ff0000');
  });

  it('in grey if its colours differ a little', async () => {
    const almostRed = { mode: 'rgb', color: { red: 255, green: 0, blue: 9 } };
    showGroup({ left: red, right: almostRed });
    await expectColor(GREY);
  });

  it('in grey if one of its lamps has turned white', async () => {
    const whiteThatWasRed = { ...red, mode: 'cct' };
    showGroup({ left: red, right: whiteThatWasRed });
    await expectColor(GREY);
  });
});

describe('a group of white lamps is shown', () => {
  const WHITE_OF_3000_K = '#ffb16e';

  it('in the mean of its whites', async () => {
    const left = { mode: 'cct', temperature: 2700 };
    const right = { mode: 'cct', temperature: 3300 };
    showGroup({ left, right });
    await expectColor(WHITE_OF_3000_K);
  });

  it('as if a lamp that has reported no white had 2700 K', async () => {
    const left = { mode: 'cct' };
    const right = { mode: 'cct', temperature: 3300 };
    showGroup({ left, right });
    await expectColor(WHITE_OF_3000_K);
  });
});

describe('a group that plays a scene is shown', () => {
  const greenScene = { mode: 'cmd', active_scene: '301' };
  beforeEach(() => {
    const effect = { id: 301, label: 'Green', colors: ['#ffffff', '#00ff00'], commands: '' };
    home.store.dispatch(effectActions.addEffect(effect));
  });

  it('in the last colour of the scene', async () => {
    showGroup({ left: greenScene, right: greenScene });
    await expectColor('#00ff00');
  });

  it('in grey if its lamps play different scenes', async () => {
    const otherScene = { mode: 'cmd', active_scene: '117' };
    showGroup({ left: greenScene, right: otherScene });
    await expectColor(GREY);
  });

  it('in grey if the scene has ended', async () => {
    showGroup({ lamp: { mode: 'cmd', active_scene: '0' } });
    await expectColor(GREY);
  });

  it('without a colour if the app doesn’t know the scene', async () => {
    showGroup({ lamp: { mode: 'cmd', active_scene: '999' } });
    await expectColor('no colour');
  });
});

describe('a lamp out of reach', () => {
  it('doesn’t count', async () => {
    showGroup({ red, blue });
    await expectColor(GREY);

    home.connect('blue', { status: 'unreachable' });

    await expectColor('#ff0000');
  });

  it('leaves its group grey if no other lamp is connected', async () => {
    showGroup({ red });
    await expectColor('#ff0000');

    home.connect('red', { status: 'unreachable' });

    await expectColor(GREY);
  });
});

function GroupColor() {
  return <Text>{rgbToHex(useGroupColorByColorMode('group')) ?? 'no colour'}</Text>;
}
