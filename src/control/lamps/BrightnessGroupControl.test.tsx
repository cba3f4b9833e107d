import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { ProductIds } from '#/core/productIds';
import { LampColorMode } from '#/devices/lampColorMode';
import { openTestControls } from '../testing/openTestControls';
import { BrightnessGroupControl } from './BrightnessGroupControl';
import { moveSlider } from './testing/moveSlider';

const red = { red: 255, green: 0, blue: 0 };
const blue = { red: 0, green: 0, blue: 255 };
const transitionTime = 200; // Lamps fade to their new brightness in 200 milliseconds.
const slider = page.getByRole('slider');

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('the brightness slider of a group of coloured lamps', () => {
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

  it('sets the lamps to the same brightness, and each keeps its colour', async () => {
    await moveSlider({ from: '40%', to: '50%' });

    const brightness = { percentage: 50 };
    expect(home.takeChanges()).toEqual([
      { to: 'dark', color: red, brightness, transitionTime },
      { to: 'bright', color: blue, brightness, transitionTime },
    ]);
  });

  it('is disabled when all lamps are out of reach', async () => {
    await expect.element(slider).not.toHaveAttribute('aria-disabled');

    home.connect('dark', { status: 'offline' });
    home.connect('bright', { status: 'offline' });

    await expect.element(slider).toHaveAttribute('aria-disabled', 'true');
  });
});

// A lamp that gets a colour turns coloured, and a lamp that gets a white turns white. Either ends its scene. So the
// slider may send a lamp only the kind of light that the lamp already has.
describe('in a group of a coloured lamp, a white one, and one with a scene,', () => {
  const brightness = { percentage: 60 };
  beforeEach(() => {
    const light = { color: red, temperature: 3000, brightness: { percentage: 50 } };
    home.addDevice('coloured', { ...light, mode: 'rgb' });
    home.addDevice('white', { ...light, mode: 'cct' });
    home.addDevice('with-scene', { ...light, mode: 'cmd' });
    home.addGroup('lamps', ['coloured', 'white', 'with-scene']);
  });

  it('only the coloured lamp gets a colour from the slider on the tab for colours', async () => {
    home.show(<BrightnessGroupControl entityId="lamps" lampMode={LampColorMode.RGB} />);
    await moveSlider({ from: '50%', to: '60%' });

    expect(home.takeChanges()).toEqual([
      { to: 'coloured', brightness, transitionTime, color: red },
      { to: 'white', brightness, transitionTime },
      { to: 'with-scene', brightness, transitionTime },
    ]);
  });

  it('only the white lamp gets a white from the slider on the tab for whites', async () => {
    home.show(<BrightnessGroupControl entityId="lamps" lampMode={LampColorMode.CCT} />);
    await moveSlider({ from: '50%', to: '60%' });

    expect(home.takeChanges()).toEqual([
      { to: 'coloured', brightness, transitionTime },
      { to: 'white', brightness, transitionTime, temperature: 3000 },
      { to: 'with-scene', brightness, transitionTime },
    ]);
  });
});

it('an air purifier gets the colour of its light, whatever its mode', async () => {
  const fanMode = 'general'; // A lamp's mode says whether it is coloured, but that of a purifier is only about its fan.
  const state = { mode: fanMode, color: red, brightness: { percentage: 50 } };
  home.addDevice('purifier', state, { productId: ProductIds.AIR_PUVRA });
  home.addGroup('purifiers', ['purifier']);
  home.show(<BrightnessGroupControl entityId="purifiers" lampMode={LampColorMode.RGB} />);

  await moveSlider({ from: '50%', to: '60%' });

  expect(home.takeChanges()).toEqual([
    { to: 'purifier', color: red, brightness: { percentage: 60 }, transitionTime },
  ]);
});
