import { beforeEach, describe, expect, it } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { GroupTile } from './GroupTile';
import { getPictureColor } from './testing/getPictureColor';

describe('the picture on the tile of a group', () => {
  let home: ReturnType<typeof openTestControls>;
  beforeEach(() => {
    home = openTestControls();
  });

  it('has the colour of the lamps within reach, not of others', async () => {
    const redLight = { mode: 'rgb', color: { red: 255, green: 0, blue: 0 } };
    home.addDevice('near lamp', { status: 'off', ...redLight });
    home.addDevice('far lamp', { status: 'on', ...redLight });
    home.connect('far lamp', { status: 'offline' });
    showTileOfGroup('near lamp', 'far lamp');
    await expect.poll(getPictureColor).toBe('grey');

    home.report('near lamp', { status: 'on' });
    await expect.poll(getPictureColor).toBe('red');
  });

  it('is light grey if the light is white, because white would be invisible on the white tile', async () => {
    home.addDevice('lamp', { status: 'on', mode: 'cct', temperature: 6500 });

    showTileOfGroup('lamp');

    await expect.poll(getPictureColor).toBe('light grey');
  });

  function showTileOfGroup(...lamps: string[]) {
    home.addGroup('group', lamps);
    home.show(<GroupTile group={home.store.getState().deviceGroups.list[0]!} />);
  }
});
