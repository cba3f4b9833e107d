/*
 * Renders `AirPuvraDefault` in a browser with simulated devices, and checks how many tiles it
 * shows, which screen a press opens and which command a switch sends. The second group of tests
 * shares its locators and its mock, so a hook prepares new controls and clears the mock before
 * each test.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { AirPuvraDefault } from './applianceHomeWidgets';

// Air purifiers have a light. Users can give it a tile of its own, below the tile of the purifier.

it('a purifier has only one tile by default', () => {
  const home = openTestControls();
  const purifier = home.addDevice('purifier', { status: 'on' }, { productId: ProductIds.AIR_PUVRA });

  home.show(<AirPuvraDefault entity={purifier} />);

  expect(page.getByRole('switch').elements()).toHaveLength(1); // Each tile has a switch.
});

describe('if the light of a purifier has a tile of its own,', () => {
  const navigateToDetails = vi.fn();
  // Both tiles have the purifier's name.
  const purifierTile = page.getByRole('button', { name: 'Purifier', exact: true }).first();
  // The light's tile is rendered after the purifier's, so `last()` finds it. Locators search only
  // when they are used, which is why they can be created before anything is shown.
  const lightTile = page.getByRole('button', { name: 'Purifier', exact: true }).last();
  const lightSwitch = page.getByRole('switch', { name: 'Purifier', exact: true }).last();
  const aboveName = { position: { x: 100, y: 10 } }; // where the tile has no controls

  let home: TestControls;
  beforeEach(() => {
    // Without this, the call from one test would still count in the next, and the check for
    // exactly one call would fail.
    navigateToDetails.mockClear();
    home = openTestControls();
    const record = { name: 'Purifier', productId: ProductIds.AIR_PUVRA, separateDeviceEnabled: true };
    const purifier = home.addDevice('purifier', { status: 'on', les: 'on' }, record); // `les` is the light
    home.show(<AirPuvraDefault entity={purifier} navigateToDetails={navigateToDetails} />);
  });

  it('a press on the purifier’s tile opens the purifier’s screen', async () => {
    await purifierTile.click(aboveName);

    // The name must be the value of `DeviceTypes.PQ3`.
    expect(navigateToDetails).toHaveBeenCalledExactlyOnceWith('airpurifier');
    expect(home.takeSent()).toEqual([]);
  });

  it('a press on the light’s tile opens the light’s screen', async () => {
    await lightTile.click(aboveName);

    expect(navigateToDetails).toHaveBeenCalledExactlyOnceWith('light');
    expect(home.takeSent()).toEqual([]);
  });

  it('the switch on the light’s tile switches off only the light', async () => {
    await lightSwitch.click();

    // The comparison is exact: a `status` in the message, or a second message, would fail the
    // test.
    expect(home.takeSent()).toEqual([{ to: 'purifier', les: 'off' }]);
  });
});
