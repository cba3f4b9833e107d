import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { LampTile } from './LampTile';
import { LedShieldTile } from './LedShieldTile';
import { getPictureColor } from './testing/getPictureColor';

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
    await expect.poll(getPictureColor).toBe('red');

    home.report('lamp', { status: { status: 'off' } }); // nested, as some lamps report it
    await expect.poll(getPictureColor).toBe('none');

    home.report('lamp', { status: { status: 'on' } });
    await expect.poll(getPictureColor).toBe('red');

    home.connect('lamp', { status: 'unreachable' });
    await expect.poll(getPictureColor).toBe('grey');
  });

  it('says "connecting" until the app knows whether the lamp is within reach', async () => {
    home.addDevice('lamp', {});
    useConnectionStore.getState().removeConnection('lamp');
    home.show(<LampTile entity={lamp} />);
    await expect.element(page.getByRole('switch')).toHaveAccessibleDescription('connecting');

    home.connect('lamp', { status: 'offline' });
    await expect.element(page.getByRole('switch')).toHaveAccessibleDescription('not reachable');
  });
});

it('the tile of an LED shield has a border in the colour of the light only while the shield is within reach', async () => {
  const brightRed = { status: 'on', brightness: { percentage: 100 }, ...redLight };
  home.addDevice('shield', brightRed, { productId: ProductIds.VANTERI_BLACK_SHIELD });
  home.show(<LedShieldTile entity={home.store.getState().devices.shield!} />);
  await expect.poll(findRedBorders).toHaveLength(1);

  home.connect('shield', { status: 'unreachable' });
  await expect.poll(findRedBorders).toHaveLength(0);
});

function findRedBorders() {
  const elements = [...document.querySelectorAll('div')];
  return elements.filter((element) => getComputedStyle(element).border === '2px solid rgb(255, 0, 0)');
}
