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
const playingScenario = { status: 'on', mode: 'scenario', active_scene: '204' };
const addPurifier = (localDeviceId: string, fields?: Partial<DeviceRecord>) =>
  home.addDevice(localDeviceId, playingScenario, { productId: ProductIds.AIR_PUVRA, ...fields });

beforeEach(() => {
  home = openTestControls();
});

describe('a new colour for the light', () => {
  // Contains no mode, because the purifier's mode and scenario belong to its fan.
  const request = { color: { red: 0, green: 255, blue: 0 } };

  it('doesn’t end the scenario of a purifier', async () => {
    addPurifier('purifier');
    home.show(<GreenButton />);

    await page.getByRole('button').click();

    expect(takeRequests(home)).toEqual([{ to: 'purifier', ...request }]);
  });

  it('doesn’t end the scenarios of a group of purifiers', async () => {
    addPurifier('kitchen');
    addPurifier('bedroom');
    home.addGroup('both', ['kitchen', 'bedroom']);
    home.show(<GreenButtonOfGroup />);

    await page.getByRole('button').click();

    expect(takeRequests(home)).toEqual([
      { to: 'kitchen', ...request },
      { to: 'bedroom', ...request },
    ]);
  });
});

test('the colours of a light with a screen of its own are in two columns', async () => {
  const operationGuide = { id: 'airPuvraOperationGuide', checked: true };
  addPurifier('purifier', { reminders: { airPuvraOperationGuide: operationGuide } });
  home.show(
    <View style={{ width: window.innerWidth - TILE_SPACING }}>
      <AirPuvraAllControlWidget
        entity={home.store.getState().devices.purifier!}
        deviceType={DeviceTypes.LIGHT}
      />
    </View>,
  );

  await page.getByRole('button', { name: 'switch view' }).click();

  const topOf = (color: string) =>
    page.getByRole('button', { name: color, exact: true }).element().getBoundingClientRect().top;
  await expect.element(page.getByRole('button', { name: 'Crimson' })).toBeVisible();
  expect(topOf('Crimson')).toBe(topOf('Red'));
});

const green = { id: 1, color: '#00FF00', label: { en: 'Green', de: 'Grün' } };
const debounce = createDebounce();
const GreenButton = () => useLamp(home.store.getState().devices.purifier!, debounce).color(green);
const GreenButtonOfGroup = () => useLampGroup(useSelector(getEntity('both'))!, debounce).color(green);
