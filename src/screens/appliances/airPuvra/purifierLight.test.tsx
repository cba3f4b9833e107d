import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { takeRequests } from '../../testing/requests';
import {
  addPurifier,
  chooseOrange,
  showLight,
  showLightOfGroup,
  showSettings,
} from './testing/purifierLight';

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('while the fan of a purifier is playing a scenario', () => {
  const playingScenario = { status: 'on', mode: 'scenario', active_scene: '204' };
  const orange = { red: 255, green: 128, blue: 0 };

  // For lamps, the app sends a colour together with a `mode`. On a purifier, a new `mode` would end the scenario.
  it('a new colour for its light is sent without a `mode`', async () => {
    addPurifier(home, 'purifier', playingScenario);
    showLight(home, 'purifier');

    await chooseOrange();

    expect(takeRequests(home)).toEqual([{ to: 'purifier', color: orange }]);
  });

  it('a new colour for a group of purifiers is sent without a `mode`, too', async () => {
    addPurifier(home, 'kitchen purifier', playingScenario);
    addPurifier(home, 'bedroom purifier', playingScenario);
    await showLightOfGroup(home, ['kitchen purifier', 'bedroom purifier']);

    await chooseOrange();

    expect(takeRequests(home)).toEqual([
      { to: 'kitchen purifier', color: orange },
      { to: 'bedroom purifier', color: orange },
    ]);
  });
});

it('the light of a purifier shows the air quality, unless the settings make it a separate lamp', async () => {
  const showingAirQuality = { aqil_switch: 1, les: 'off' };
  const separateLamp = { aqil_switch: 0, les: 'on' };
  addPurifier(home, 'purifier', showingAirQuality);
  showSettings(home, 'purifier');
  const separateLight = page.getByRole('switch', { name: 'Separate light as a device' });

  await separateLight.click();
  await expect.element(separateLight).toBeChecked();
  expect(takeRequests(home)).toEqual([{ to: 'purifier', ...separateLamp }]);

  await separateLight.click();
  await expect.element(separateLight).not.toBeChecked();
  expect(takeRequests(home)).toEqual([{ to: 'purifier', ...showingAirQuality }]);
  expect(home.store.getState().devices.purifier!.separateDeviceEnabled).toBe(false);
});
