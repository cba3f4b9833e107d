import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { beforeEach, describe, expect, it, test } from 'vitest';
import { page } from 'vitest/browser';
import { getEntity } from '#/control/groups/groupMembers';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { TILE_SPACING } from '#/ui/tileSpacing';
import { createDebounce } from '../../lamps/effectStart';
import { useLamp, useLampGroup } from '../../lamps/Lamp';
import { takeRequests } from '../../testing/requests';
import { AirPuvraAllControlWidget } from './AirPuvraAllControlWidget';

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

// Lamps get a mode together with a new colour. A purifier must not get one, because a mode ends the scenario of its fan.
describe('a new colour for the light', () => {
  const greenWithoutMode = { color: { red: 0, green: 255, blue: 0 } };

  it('is sent to a purifier without a mode', async () => {
    addPurifierWithScenario('purifier');
    home.show(<GreenButtonForPurifier />);

    await page.getByRole('button').click();

    expect(takeRequests(home)).toEqual([{ to: 'purifier', ...greenWithoutMode }]);
  });

  it('is sent to a group of purifiers without a mode', async () => {
    addPurifierWithScenario('kitchen');
    addPurifierWithScenario('bedroom');
    home.addGroup('both', ['kitchen', 'bedroom']);
    home.show(<GreenButtonForGroup />);

    await page.getByRole('button').click();

    expect(takeRequests(home)).toEqual([
      { to: 'kitchen', ...greenWithoutMode },
      { to: 'bedroom', ...greenWithoutMode },
    ]);
  });
});

test('the screen for a purifier’s light shows colours next to each other', async () => {
  addPurifierWithScenario('purifier');
  const widthBetweenMargins = window.innerWidth - TILE_SPACING;
  home.show(
    <View style={{ width: widthBetweenMargins }}>
      <AirPuvraAllControlWidget
        entity={home.store.getState().devices.purifier!}
        deviceType={DeviceTypes.LIGHT}
      />
    </View>,
  );

  await page.getByRole('button', { name: 'switch view' }).click(); // to the buttons for colours

  const topOf = (color: string) =>
    page.getByRole('button', { name: color, exact: true }).element().getBoundingClientRect().top;
  await expect.element(page.getByRole('button', { name: 'Crimson' })).toBeVisible();
  // If the buttons were too wide for the screen, each would be below the previous one.
  expect(topOf('Crimson')).toBe(topOf('Red'));
});

function addPurifierWithScenario(localDeviceId: string) {
  const playingScenario = { status: 'on', mode: 'scenario', active_scene: '204' };
  const closedGuide = { id: 'airPuvraOperationGuide', checked: true }; // the guide would cover the screen
  home.addDevice(localDeviceId, playingScenario, {
    productId: ProductIds.AIR_PUVRA,
    reminders: { airPuvraOperationGuide: closedGuide },
  });
}

/** Delays only effects, so not a colour. */
const debounce = createDebounce();

const green = { id: 1, color: '#00FF00', label: { en: 'Green', de: 'Grün' } };

function GreenButtonForPurifier() {
  const lamp = useLamp(home.store.getState().devices.purifier!, debounce);
  return lamp.color(green);
}

function GreenButtonForGroup() {
  const lamps = useLampGroup(useSelector(getEntity('both'))!, debounce);
  return lamps.color(green);
}
