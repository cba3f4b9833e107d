import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { beforeEach, describe, expect, it, test } from 'vitest';
import { page } from 'vitest/browser';
import { getEntity } from '#/control/groups/groupMembers';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { TILE_SPACING } from '#/ui/tileSpacing';
import { createDebounce } from '../../lamps/effectStart';
import { useLamp, useLampGroup } from '../../lamps/Lamp';
import { takeRequests } from '../../testing/requests';
import { AirPuvraAllControlWidget } from './AirPuvraAllControlWidget';

let home: ReturnType<typeof openTestControls>;
/** The mode belongs to the purifier's fan, not to its light. */
const playingScenario = { status: 'on', mode: 'scenario', active_scene: '204' };
const addPurifier = (localDeviceId: string, fields?: Partial<DeviceRecord>) =>
  home.addDevice(localDeviceId, playingScenario, { productId: ProductIds.AIR_PUVRA, ...fields });

beforeEach(() => {
  home = openTestControls();
});

const green = { id: 1, color: '#00FF00', label: { en: 'Green', de: 'Grün' } };
/** The button for green from the screen of the purifier. `useLamp` returns a function that renders such buttons. */
const GreenButton = () => useLamp(home.store.getState().devices.purifier!, createDebounce()).color(green);
/** The same button from the screen of the group "both". */
const GreenButtonOfGroup = () => useLampGroup(useSelector(getEntity('both'))!, createDebounce()).color(green);

describe('a new colour for the light', () => {
  // Requests to lamps also contain a mode. For a purifier, that would end the scenario of its fan.
  const onlyColor = { color: { red: 0, green: 255, blue: 0 } };

  it('doesn’t end the scenario of a purifier', async () => {
    addPurifier('purifier');
    home.show(<GreenButton />);

    await page.getByRole('button').click();

    expect(takeRequests(home)).toEqual([{ to: 'purifier', ...onlyColor }]);
  });

  it('doesn’t end the scenarios of a group of purifiers', async () => {
    addPurifier('kitchen');
    addPurifier('bedroom');
    home.addGroup('both', ['kitchen', 'bedroom']);
    home.show(<GreenButtonOfGroup />);

    await page.getByRole('button').click();

    expect(takeRequests(home)).toEqual([
      { to: 'kitchen', ...onlyColor },
      { to: 'bedroom', ...onlyColor },
    ]);
  });
});

test('the screen for a purifier’s light has room for several colours in a row', async () => {
  const closedGuide = { id: 'airPuvraOperationGuide', checked: true }; // the guide would cover the screen
  addPurifier('purifier', { reminders: { airPuvraOperationGuide: closedGuide } });
  home.show(
    <View style={{ width: window.innerWidth - TILE_SPACING }}>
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
  expect(topOf('Crimson')).toBe(topOf('Red'));
});
