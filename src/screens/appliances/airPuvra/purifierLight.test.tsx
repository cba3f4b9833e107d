import { View } from 'react-native';
import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { DeviceSettingsRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { button } from '#/ui/testing/button';
import { pressKey } from '#/ui/testing/pressKey';
import { TILE_SPACING } from '#/ui/tileSpacing';
import { AirPuvraAllControlWidget } from './AirPuvraAllControlWidget';
import { AirPuvraGroupControlsWidget } from './AirPuvraGroupControlsWidget';
import { AirPuvraSettingsScreen } from './AirPuvraSettingsScreen';

const PURIFIER = { productId: ProductIds.AIR_PUVRA };

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

describe('while the fan of a purifier is playing a scenario', () => {
  const playingScenario = { status: 'on', mode: 'scenario', active_scene: '204' }; // any scenario
  const orange = { red: 255, green: 128, blue: 0 };

  // For lamps, the app sends a colour together with a `mode`. On a purifier, a new `mode` would end the scenario.
  it('a new colour for its light is sent without a `mode`', async () => {
    const purifier = home.addDevice('purifier', playingScenario, PURIFIER);
    home.show(<AirPuvraAllControlWidget entity={purifier} deviceType={DeviceTypes.LIGHT} />);

    await turnColourWheelToOrange();

    const transitionTime = expect.any(Number); // The light fades to the new colour.
    expect(home.takeSent()).toEqual([{ to: 'purifier', color: orange, transitionTime }]);
  });

  it('a new colour for a group of purifiers is sent without a `mode`, too', async () => {
    home.addDevice('purifier', playingScenario, PURIFIER);
    home.addDevice('other purifier', playingScenario, PURIFIER);
    const group = home.addGroup('group', ['purifier', 'other purifier']);
    home.show(<AirPuvraGroupControlsWidget entity={group} />);
    await page.getByRole('tab', { name: 'Light' }).click();

    await turnColourWheelToOrange();

    // Unlike single devices, groups don't fade to a colour from the wheel.
    expect(home.takeSent()).toEqual([
      { to: 'purifier', color: orange },
      { to: 'other purifier', color: orange },
    ]);
  });

  async function turnColourWheelToOrange() {
    const wheel = page.getByRole('slider', { name: 'Color' });
    await expect.element(wheel).toBeVisible();
    await pressKey(wheel, '{PageUp}'); // by 30 degrees from red, where it starts
  }
});

it('the light of a purifier shows the air quality, unless the settings make it a separate lamp', async () => {
  const showingAirQuality = { aqil_switch: 1, les: 'off' };
  const separateLamp = { aqil_switch: 0, les: 'on' };
  const purifier = home.addDevice('purifier', showingAirQuality, PURIFIER);
  const route = DeviceSettingsRoute.AIR_PUVRA_SETTINGS;
  await showScreens(home, { [route]: <AirPuvraSettingsScreen /> }, { params: { entity: purifier } });
  const separateLight = page.getByRole('switch', { name: 'Separate light as a device' });

  await separateLight.click();
  await expect.element(separateLight).toBeChecked();
  expect(home.takeSent()).toEqual([{ to: 'purifier', ...separateLamp }]);

  await separateLight.click();
  await expect.element(separateLight).not.toBeChecked();
  expect(home.takeSent()).toEqual([{ to: 'purifier', ...showingAirQuality }]);
  expect(home.store.getState().devices.purifier).toMatchObject({ separateDeviceEnabled: false });
});

it('the tiles for the colours of a purifier’s light are in rows of two', async () => {
  const purifier = home.addDevice('purifier', { status: 'on' }, PURIFIER);
  const widthOfScreen = { width: window.innerWidth - TILE_SPACING };
  home.show(
    <View style={widthOfScreen}>
      <AirPuvraAllControlWidget entity={purifier} deviceType={DeviceTypes.LIGHT} />
    </View>,
  );

  await button('switch view').click(); // replaces the colour wheel by tiles

  await expect.element(button('Salmon')).toBeVisible();
  expect(getButtonsInRowOf('Red')).toEqual(['Red', 'Crimson']);
  expect(getButtonsInRowOf('Salmon')).toHaveLength(2);

  function getButtonsInRowOf(color: string) {
    const { top } = button(color).element().getBoundingClientRect();
    const buttons = page.getByRole('button').elements();
    return buttons
      .filter((element) => element.getBoundingClientRect().top === top)
      .map(({ ariaLabel }) => ariaLabel);
  }
});
