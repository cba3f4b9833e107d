import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { ProductIds } from '#/core/productIds';
import { LampColorMode } from '#/devices/lampColorMode';
import { openTestControls } from '../testing/openTestControls';
import { BrightnessGroupControl } from './BrightnessGroupControl';
import { presetsSlice } from './presetsSlice';
import { getChangedPresets } from './testing/changedPresets';
import { makeTenPercentBrighter } from './testing/makeTenPercentBrighter';

const red = { red: 255, green: 0, blue: 0 };
const blue = { red: 0, green: 0, blue: 255 };
const transitionTime = 200;
const slider = page.getByRole('slider');

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

async function makeBrighter({ from, to }: { from: string; to: string }): Promise<void> {
  await expect.element(slider).toHaveTextContent(from);
  await makeTenPercentBrighter();
  await expect.element(slider).toHaveTextContent(to);
}

describe('a group of coloured lamps', () => {
  beforeEach(() => {
    home.addDevice('dark', { mode: 'rgb', color: red, brightness: { percentage: 20 } });
    home.addDevice('bright', { mode: 'rgb', color: blue, brightness: { percentage: 60 } });
    home.addDevice('away', { mode: 'rgb', color: red, brightness: { percentage: 99 } });
    home.connect('away', { status: 'offline' });
    home.addGroup('lamps', ['dark', 'bright', 'away']);
    home.show(<BrightnessGroupControl entityId="lamps" lampMode={LampColorMode.RGB} />);
  });

  it('shows the mean brightness of the lamps within reach', async () => {
    await expect.element(slider).toHaveTextContent('40%');
  });

  it('sets its lamps to the same brightness, and each keeps its colour', async () => {
    await makeBrighter({ from: '40%', to: '50%' });

    const brightness = { percentage: 50 };
    expect(home.takeChanges()).toEqual([
      { to: 'dark', color: red, brightness, transitionTime },
      { to: 'bright', color: blue, brightness, transitionTime },
    ]);
  });

  it('changes only the brightness of the first colour preset if the user has chosen no preset', async () => {
    const [firstPreset] = presetsSlice.getInitialState().colorPresets;

    await makeBrighter({ from: '40%', to: '50%' });

    expect(getChangedPresets()).toEqual({
      'colorPresets[0]': { ...firstPreset, brightness: { percentage: 50 } },
    });
  });

  it('is disabled when all its lamps are out of reach', async () => {
    await expect.element(slider).not.toHaveAttribute('aria-disabled');

    home.connect('dark', { status: 'offline' });
    home.connect('bright', { status: 'offline' });

    await expect.element(slider).toHaveAttribute('aria-disabled', 'true');
  });
});

// A colour would end a lamp's white or scene, so only lamps that are already coloured get one.
describe('in a group of a coloured lamp, a white one, and one with a scene,', () => {
  const brightness = { percentage: 60 };
  beforeEach(() => {
    const light = { color: red, temperature: 3000, brightness: { percentage: 50 } };
    home.addDevice('coloured', { ...light, mode: 'rgb' });
    home.addDevice('white', { ...light, mode: 'cct' });
    home.addDevice('with-scene', { ...light, mode: 'cmd' });
    home.addGroup('lamps', ['coloured', 'white', 'with-scene']);
  });

  it('the tab for colours sends the coloured lamp its colour', async () => {
    home.show(<BrightnessGroupControl entityId="lamps" lampMode={LampColorMode.RGB} />);
    await makeBrighter({ from: '50%', to: '60%' });

    expect(home.takeChanges()).toEqual([
      { to: 'coloured', brightness, transitionTime, color: red },
      { to: 'white', brightness, transitionTime },
      { to: 'with-scene', brightness, transitionTime },
    ]);
  });

  it('the tab for whites sends the white lamp its white', async () => {
    home.show(<BrightnessGroupControl entityId="lamps" lampMode={LampColorMode.CCT} />);
    await makeBrighter({ from: '50%', to: '60%' });

    expect(home.takeChanges()).toEqual([
      { to: 'coloured', brightness, transitionTime },
      { to: 'white', brightness, transitionTime, temperature: 3000 },
      { to: 'with-scene', brightness, transitionTime },
    ]);
  });

  it('no preset changes, because the lamps have no common mode', async () => {
    home.show(<BrightnessGroupControl entityId="lamps" lampMode={LampColorMode.RGB} />);
    await makeBrighter({ from: '50%', to: '60%' });

    expect(getChangedPresets()).toEqual({});
  });
});

it('an air purifier keeps the colour of its light', async () => {
  const fanMode = 'general';
  const state = { mode: fanMode, color: red, brightness: { percentage: 50 } };
  home.addDevice('purifier', state, { productId: ProductIds.AIR_PUVRA });
  home.addGroup('purifiers', ['purifier']);
  home.show(<BrightnessGroupControl entityId="purifiers" lampMode={LampColorMode.RGB} />);

  await makeBrighter({ from: '50%', to: '60%' });

  expect(home.takeChanges()).toEqual([
    { to: 'purifier', color: red, brightness: { percentage: 60 }, transitionTime },
  ]);
});
