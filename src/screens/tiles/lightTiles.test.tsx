import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { GroupTile } from './GroupTile';
import { LampTile } from './LampTile';
import { LedShieldTile } from './LedShieldTile';

const redLight = { mode: 'rgb', color: { red: 255, green: 0, blue: 0 } };

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('the tile of a lamp', () => {
  const lamp = createColourLamp('lamp', { name: 'Lamp' });

  it('has a picture in the colour of the light only while the lamp is on and within reach', async () => {
    home.addDevice('lamp', { status: 'on', ...redLight });
    home.show(<LampTile entity={lamp} />);
    await expect.poll(getPictureColors).toEqual(['red']);

    home.report('lamp', { status: { status: 'off' } }); // nested, as some lamps report it
    await expect.poll(getPictureColors).toEqual([]);

    home.report('lamp', { status: { status: 'on' } });
    await expect.poll(getPictureColors).toEqual(['red']);

    home.setConnection('lamp', { status: 'unreachable' });
    await expect.poll(getPictureColors).toEqual(['grey']);
  });

  it('says "connecting" until the app knows whether the lamp is within reach', async () => {
    home.addDevice('lamp', {});
    useConnectionStore.getState().removeConnection('lamp');
    home.show(<LampTile entity={lamp} />);
    await expect.element(page.getByRole('switch')).toHaveAccessibleDescription('connecting');

    home.setConnection('lamp', { status: 'offline' });
    await expect.element(page.getByRole('switch')).toHaveAccessibleDescription('not reachable');
  });
});

it('the tile of an LED shield has a border in the colour of the light only while the shield is within reach', async () => {
  const brightRed = { status: 'on', brightness: { percentage: 100 }, ...redLight };
  home.addDevice('shield', brightRed, { productId: ProductIds.VANTERI_BLACK_SHIELD });
  home.show(<LedShieldTile entity={home.store.getState().devices.shield!} />);
  await expect.poll(findRedBorders).toHaveLength(1);

  home.setConnection('shield', { status: 'unreachable' });
  await expect.poll(findRedBorders).toHaveLength(0);
});

it('the picture on the tile of a group has the colour of the lamps within reach, not of others', async () => {
  home.addDevice('near lamp', { status: 'off', ...redLight });
  home.addDevice('far lamp', { status: 'on', ...redLight });
  home.setConnection('far lamp', { status: 'offline' });
  home.show(<GroupTile group={addGroup('near lamp', 'far lamp')} />);
  await expect.poll(getPictureColors).toEqual(['grey']);

  home.report('near lamp', { status: 'on' });
  await expect.poll(getPictureColors).toEqual(['red']);
});

// White would be invisible on the white tile.
it('the picture on the tile of a group is light grey if the light is white', async () => {
  home.addDevice('lamp', { status: 'on', mode: 'cct', temperature: 6500 });

  home.show(<GroupTile group={addGroup('lamp')} />);
  await expect.poll(getPictureColors).toEqual(['light grey']);
});

function addGroup(...lamps: string[]) {
  home.addGroup('group', lamps);
  return home.store.getState().deviceGroups.list[0]!;
}

/** Returns the colours of the picture at the left end of a tile, apart from its outlines. */
function getPictureColors() {
  const names = { '#ff0000': 'red', '#A6A5AD': 'grey', '#cac9cb': 'light grey' };
  const picture = document.querySelector('svg')!.outerHTML;
  return Object.entries(names).flatMap(([color, name]) => (picture.includes(color) ? name : []));
}

function findRedBorders() {
  const elements = [...document.querySelectorAll('div')];
  return elements.filter((element) => getComputedStyle(element).border === '2px solid rgb(255, 0, 0)');
}
