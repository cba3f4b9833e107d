import { View } from 'react-native';
import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { openTestControls } from '#/control/testing/openTestControls';
import { EmptyScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { DeviceSettingsRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { TILE_SPACING } from '#/ui/tileSpacing';
import { AirPuvraAllControlWidget } from './AirPuvraAllControlWidget';
import { AirPuvraGroupControlsWidget } from './AirPuvraGroupControlsWidget';
import { AirPuvraSettingsScreen } from './AirPuvraSettingsScreen';

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('while the fan of a purifier is playing a scenario', () => {
  const playingScenario = { status: 'on', mode: 'scenario', active_scene: '204' };
  const orange = { red: 255, green: 128, blue: 0 };

  // For lamps, the app sends a colour together with a `mode`. On a purifier, a new `mode` would end the scenario.
  it('a new colour for its light is sent without a `mode`', async () => {
    addPurifier('purifier', playingScenario);
    showLight('purifier');

    await turnColourWheelToOrange();

    const transitionTime = 600; // milliseconds
    expect(home.takeSent()).toEqual([{ to: 'purifier', color: orange, transitionTime }]);
  });

  it('a new colour for a group of purifiers is sent without a `mode`, too', async () => {
    addPurifier('kitchen purifier', playingScenario);
    addPurifier('bedroom purifier', playingScenario);
    home.addGroup('group', ['kitchen purifier', 'bedroom purifier']);
    home.show(<AirPuvraGroupControlsWidget entity={home.store.getState().deviceGroups.list[0]!} />);
    await page.getByRole('tab', { name: 'Light' }).click();

    await turnColourWheelToOrange();

    expect(home.takeSent()).toEqual([
      { to: 'kitchen purifier', color: orange },
      { to: 'bedroom purifier', color: orange },
    ]);
  });

  async function turnColourWheelToOrange() {
    const wheel = page.getByRole('slider', { name: 'Color' });
    await expect.element(wheel).toBeVisible();
    (wheel.element() as HTMLElement).focus();
    await userEvent.keyboard('{PageUp}'); // by 30 degrees from red, where it starts
  }
});

it('the light of a purifier shows the air quality, unless the settings make it a separate lamp', async () => {
  const showingAirQuality = { aqil_switch: 1, les: 'off' };
  const separateLamp = { aqil_switch: 0, les: 'on' };
  addPurifier('purifier', showingAirQuality);
  const route = DeviceSettingsRoute.AIR_PUVRA_SETTINGS;
  await showScreens(home, { Home: EmptyScreen, [route]: AirPuvraSettingsScreen });
  navigate(route, { entity: home.store.getState().devices.purifier! });
  const separateLight = page.getByRole('switch', { name: 'Separate light as a device' });

  await separateLight.click();
  await expect.element(separateLight).toBeChecked();
  expect(home.takeSent()).toEqual([{ to: 'purifier', ...separateLamp }]);

  await separateLight.click();
  await expect.element(separateLight).not.toBeChecked();
  expect(home.takeSent()).toEqual([{ to: 'purifier', ...showingAirQuality }]);
  expect(home.store.getState().devices.purifier!.separateDeviceEnabled).toBe(false);
});

it('the tiles for the colours of a purifier’s light are in rows of two', async () => {
  addPurifier('purifier', { status: 'on' });
  showLight('purifier');

  await page.getByRole('button', { name: 'switch view' }).click(); // replaces the colour wheel by tiles

  await expect.element(page.getByRole('button', { name: 'Crimson', exact: true })).toBeVisible();
  expect(buttonsInRowOf('Red')).toEqual(['Red', 'Crimson']);
});

const addPurifier = (name: string, state: DeviceState) =>
  home.addDevice(name, state, { productId: ProductIds.AIR_PUVRA });

/** Shows the controls for a purifier's light, as wide as on the purifier's screen. */
function showLight(purifier: string) {
  const entity = home.store.getState().devices[purifier]!;
  home.show(
    <View style={{ width: window.innerWidth - TILE_SPACING }}>
      <AirPuvraAllControlWidget entity={entity} deviceType={DeviceTypes.LIGHT} />
    </View>,
  );
}

/** Returns the names of all buttons that are at the same height as this one, from left to right. */
function buttonsInRowOf(name: string) {
  const buttons = page.getByRole('button').elements();
  const nameOf = (button: Element) => button.ariaLabel ?? button.textContent;
  const topOf = (button: Element) => button.getBoundingClientRect().top;
  const rowTop = topOf(buttons.find((button) => nameOf(button) === name)!);
  return buttons.filter((button) => topOf(button) === rowTop).map(nameOf);
}
