import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { ProductIds } from '#/core/productIds';
import { LampColorMode } from '#/devices/lampColorMode';
import { openTestControls } from '../testing/openTestControls';
import { BrightnessGroupControl } from './BrightnessGroupControl';
import { presetsSlice } from './presetsSlice';
import { getChangedPresets } from './testing/changedPresets';
import { makeTenPercentBrighter } from './testing/makeTenPercentBrighter';

const RED = { red: 255, green: 0, blue: 0 };
const BLUE = { red: 0, green: 0, blue: 255 };
/** How long the lamps take to change their brightness, in milliseconds. */
const transitionTime = 200;
const slider = page.getByRole('slider');

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('a group of coloured lamps', () => {
  beforeEach(() => {
    home.addDevice('dark', { mode: 'rgb', color: RED, brightness: { percentage: 30 } });
    home.addDevice('bright', { mode: 'rgb', color: BLUE, brightness: { percentage: 60 } });
    home.addDevice('away', { mode: 'rgb', color: RED, brightness: { percentage: 99 } });
    home.connect('away', { status: 'offline' });
    home.addGroup('lamps', ['dark', 'bright', 'away']);
    home.show(<BrightnessGroupControl entityId="lamps" lampMode={LampColorMode.RGB} />);
  });

  it('shows the mean brightness of the lamps within reach', async () => {
    await expect.element(slider).toHaveTextContent('45%');
  });

  it('sets its lamps to the same brightness, and each keeps its colour', async () => {
    await makeTenPercentBrighter();

    const brightness = { percentage: 55 };
    expect(home.takeChanges()).toEqual([
      { to: 'dark', color: RED, brightness, transitionTime },
      { to: 'bright', color: BLUE, brightness, transitionTime },
    ]);
  });

  it('saves only its brightness in its preset, because the lamps have different colours', async () => {
    await makeTenPercentBrighter();

    // The first preset is used until the user chooses another one.
    const firstPreset = presetsSlice.getInitialState().colorPresets[0]!;
    expect(getChangedPresets()).toEqual({
      'colorPresets[0]': { mode: 'rgb', color: firstPreset.color, brightness: { percentage: 55 } },
    });
  });

  it('is disabled as soon as the last lamp is out of reach', async () => {
    await expect.element(slider).not.toHaveAttribute('aria-disabled');

    for (const lamp of ['dark', 'bright']) home.connect(lamp, { status: 'offline' });

    await expect.element(slider).toHaveAttribute('aria-disabled', 'true');
  });
});

// A lamp that gets a colour or a temperature changes its mode. So a group only sends them to lamps that have that mode.
describe('a group of lamps in different modes', () => {
  const brightness = { percentage: 55 }; // ten more than before
  beforeEach(() => {
    const light = { color: RED, temperature: 3000, brightness: { percentage: 45 } };
    home.addDevice('coloured', { ...light, mode: 'rgb' });
    home.addDevice('white', { ...light, mode: 'cct' });
    home.addDevice('with-scene', { ...light, mode: 'cmd' });
    home.addGroup('lamps', ['coloured', 'white', 'with-scene']);
  });

  it('sends a colour only to the coloured lamp on the colour tab', async () => {
    home.show(<BrightnessGroupControl entityId="lamps" lampMode={LampColorMode.RGB} />);
    await makeTenPercentBrighter();
    expect(home.takeChanges()).toEqual([
      { to: 'coloured', color: RED, brightness, transitionTime },
      { to: 'white', brightness, transitionTime },
      { to: 'with-scene', brightness, transitionTime },
    ]);
  });

  it('sends a temperature only to the white lamp on the temperature tab', async () => {
    home.show(<BrightnessGroupControl entityId="lamps" lampMode={LampColorMode.CCT} />);
    await makeTenPercentBrighter();
    expect(home.takeChanges()).toEqual([
      { to: 'coloured', brightness, transitionTime },
      { to: 'white', temperature: 3000, brightness, transitionTime },
      { to: 'with-scene', brightness, transitionTime },
    ]);
  });

  it('changes no preset', async () => {
    home.show(<BrightnessGroupControl entityId="lamps" lampMode={LampColorMode.RGB} />);
    await makeTenPercentBrighter();
    expect(getChangedPresets()).toEqual({});
  });
});

it('a group of air purifiers keeps its colours, because its mode only concerns the fans', async () => {
  const state = { mode: 'general', color: RED, brightness: { percentage: 45 } };
  home.addDevice('purifier', state, { productId: ProductIds.AIR_PUVRA });
  home.addGroup('purifiers', ['purifier']);
  home.show(<BrightnessGroupControl entityId="purifiers" lampMode={LampColorMode.RGB} />);

  await makeTenPercentBrighter();

  expect(home.takeChanges()).toEqual([
    { to: 'purifier', color: RED, brightness: { percentage: 55 }, transitionTime },
  ]);
});
