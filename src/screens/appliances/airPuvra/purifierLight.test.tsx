import { View } from 'react-native';
import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { TILE_SPACING } from '#/ui/tileSpacing';
import { takeRequests } from '../../testing/requests';
import { AirPuvraAllControlWidget } from './AirPuvraAllControlWidget';
import { AirPuvraGroupControlsWidget } from './AirPuvraGroupControlsWidget';

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  addPurifier('purifier');
});

function addPurifier(name: string) {
  const playingScenario = { status: 'on', mode: 'scenario', active_scene: '204' };
  const closedGuide = { id: 'airPuvraOperationGuide', checked: true }; // it would cover the screen
  home.addDevice(name, playingScenario, {
    productId: ProductIds.AIR_PUVRA,
    reminders: { airPuvraOperationGuide: closedGuide },
  });
}

// Lamps get a mode together with a new colour. A purifier must not get one, because it would end the scenario of the fan.
describe('a new colour for the light is sent without a mode', () => {
  const orange = { red: 255, green: 128, blue: 0 };

  it('to a purifier', async () => {
    showLight();

    await turnColorWheelToOrange();

    expect(takeRequests(home)).toEqual([{ to: 'purifier', color: orange }]);
  });

  it('to a group of purifiers', async () => {
    addPurifier('other purifier');
    home.addGroup('group', ['purifier', 'other purifier']);
    home.show(<AirPuvraGroupControlsWidget entity={home.store.getState().deviceGroups.list[0]!} />);
    await page.getByRole('tab', { name: 'Light' }).click();

    await turnColorWheelToOrange();

    expect(takeRequests(home)).toEqual([
      { to: 'purifier', color: orange },
      { to: 'other purifier', color: orange },
    ]);
  });

  async function turnColorWheelToOrange() {
    const wheel = page.getByRole('slider', { name: 'Color' });
    await expect.element(wheel).toBeVisible();
    (wheel.element() as HTMLElement).focus();
    const turnBy30Degrees = '{PageUp}'; // from red, where the wheel starts
    await userEvent.keyboard(turnBy30Degrees);
  }
});

it('the buttons for colours fit next to each other', async () => {
  showLight();
  await page.getByRole('button', { name: 'switch view' }).click(); // from the colour wheel to the buttons

  const topOf = (color: string) =>
    page.getByRole('button', { name: color, exact: true }).element().getBoundingClientRect().top;
  await expect.element(page.getByRole('button', { name: 'Crimson' })).toBeVisible();
  expect(topOf('Crimson')).toBe(topOf('Red'));
});

function showLight() {
  const widthBetweenMargins = window.innerWidth - TILE_SPACING;
  home.show(
    <View style={{ width: widthBetweenMargins }}>
      <AirPuvraAllControlWidget
        entity={home.store.getState().devices.purifier!}
        deviceType={DeviceTypes.LIGHT}
      />
    </View>,
  );
}
