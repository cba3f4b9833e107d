import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { LampTile } from './LampTile';
import { LedShieldTile } from './LedShieldTile';
import { getPictureColors } from './testing/getPictureColors';

const redLight = { mode: 'rgb', color: { red: 255, green: 0, blue: 0 } };

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

// While the lamp is within reach, the lines of the picture are black. Only its light has a colour.
describe('the picture on the tile of a red lamp', () => {
  beforeEach(async () => {
    home.show(<LampTile entity={home.addDevice('lamp', { status: 'on', ...redLight })} />);
    await expect.poll(getPictureColors).toEqual(['black', 'red']);
  });

  it('is red only while the lamp is on', async () => {
    home.report('lamp', { status: { status: 'off' } }); // nested, as some lamps report it
    await expect.poll(getPictureColors).toEqual(['black']);

    home.report('lamp', { status: { status: 'on' } });
    await expect.poll(getPictureColors).toEqual(['black', 'red']);
  });

  it('is grey while the lamp is out of reach', async () => {
    home.setConnection('lamp', { status: 'unreachable' });

    await expect.poll(getPictureColors).toEqual(['grey']);
  });
});

it('the tile of a lamp says "connecting" until the app knows whether the lamp is within reach', async () => {
  const lamp = home.addDevice('lamp', {});
  home.setConnection('lamp', null);
  home.show(<LampTile entity={lamp} />);
  await expect.element(page.getByRole('switch')).toHaveAccessibleDescription('connecting');

  home.setConnection('lamp', { status: 'offline' });
  await expect.element(page.getByRole('switch')).toHaveAccessibleDescription('not reachable');
});

it('the tile of an LED shield has a border in the colour of the light only while the shield is within reach', async () => {
  const shining = { status: 'on', brightness: { percentage: 100 }, ...redLight };
  const shield = home.addDevice('shield', shining, { productId: ProductIds.VANTERI_BLACK_SHIELD });
  home.show(<LedShieldTile entity={shield} />);
  await expect.poll(findRedBorders).toHaveLength(1);

  home.setConnection('shield', { status: 'unreachable' });
  await expect.poll(findRedBorders).toHaveLength(0);
});

function findRedBorders() {
  const elements = [...document.querySelectorAll('div')];
  return elements.filter((element) => getComputedStyle(element).border === '2px solid rgb(255, 0, 0)');
}
