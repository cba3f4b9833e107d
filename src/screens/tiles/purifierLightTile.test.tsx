import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { createAirPurifier } from '#/devices/testing/deviceRecords';
import { AirPuvraDefault as PurifierTiles } from '../appliances/applianceHomeWidgets';
import { takeRequests } from '../testing/requests';

// Air purifiers have a light. Users can give it a tile of its own, below the tile of the purifier.
describe('an air purifier whose light has a tile of its own', () => {
  let home: ReturnType<typeof openTestControls>;
  const openScreen = vi.fn();
  beforeEach(() => {
    openScreen.mockClear();
    home = openTestControls();
    const purifier = createAirPurifier('purifier', { name: 'Purifier', separateDeviceEnabled: true });
    home.addDevice('purifier', { status: 'on', les: 'on' }, purifier); // `les` is the light
    home.show(<PurifierTiles entity={purifier} navigateToDetails={openScreen} />);
  });

  it('opens the purifier’s screen after a press on the purifier’s tile', async () => {
    await pressTile('purifier');

    expect(openScreen).toHaveBeenCalledExactlyOnceWith('airpurifier');
    expect(takeRequests(home)).toEqual([]);
  });

  it('opens the light’s screen after a press on the light’s tile', async () => {
    await pressTile('light');

    expect(openScreen).toHaveBeenCalledExactlyOnceWith('light');
    expect(takeRequests(home)).toEqual([]);
  });

  it('switches off only its light with the switch on the light’s tile', async () => {
    await pressSwitchOfLight();

    expect(takeRequests(home)).toEqual([{ to: 'purifier', les: 'off' }]);
  });
});

/** Presses a tile next to its switch. Both tiles have the purifier's name, and the light's tile is the last one. */
async function pressTile(of: 'purifier' | 'light') {
  const tiles = page.getByRole('button', { name: 'Purifier', exact: true });
  const tile = of === 'purifier' ? tiles.first() : tiles.last();
  await tile.click({ position: { x: 100, y: 10 } });
}

async function pressSwitchOfLight() {
  await page.getByRole('switch', { name: 'Purifier', exact: true }).last().click();
}
