import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ProductIds } from '#/core/productIds';
import { LampColorMode } from '#/devices/lampColorMode';
import { openTestControls } from '../testing/openTestControls';
import { BrightnessGroupControl } from './BrightnessGroupControl';
import { presetsSlice } from './presetsSlice';
import { getChangedPresets } from './testing/changedPresets';

const RED = { red: 255, green: 0, blue: 0 };
const BLUE = { red: 0, green: 0, blue: 255 };
const fade = { transitionTime: 200 };
const slider = page.getByRole('slider');

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

/** Makes the group ten percent brighter or darker. */
async function press(key: 'PageUp' | 'PageDown'): Promise<void> {
  await expect.element(slider).toBeVisible();
  (slider.element() as HTMLElement).focus();
  await userEvent.keyboard(`{${key}}`);
}

describe('a group of three lamps within reach, with a mean brightness of 45 percent,', () => {
  beforeEach(() => {
    const red = { mode: 'rgb', color: RED, temperature: 3000 };
    home.addDevice('dark', { ...red, brightness: { percentage: 30 } });
    home.addDevice('medium', { ...red, brightness: { percentage: 45 } });
    home.addDevice('bright', { ...red, brightness: { percentage: 60 } });
    home.addDevice('away', { ...red, brightness: { percentage: 99 } });
    home.connect('away', { status: 'offline' });
    home.addGroup('lamps', ['dark', 'medium', 'bright', 'away']);
  });

  it('sets them all to the same brightness, and keeps their colours', async () => {
    home.report('medium', { color: BLUE });
    home.show(<BrightnessGroupControl entityId="lamps" lampMode={LampColorMode.RGB} />);
    await expect.element(slider).toHaveTextContent('45%');

    await press('PageUp');

    const brightness = { percentage: 55 };
    expect(home.takeSent()).toEqual([
      ['dark', { type: 'request', color: RED, brightness }, fade],
      ['medium', { type: 'request', color: BLUE, brightness }, fade],
      ['bright', { type: 'request', color: RED, brightness }, fade],
    ]);
    // The lamps have no common colour, so the preset keeps its own.
    const [{ color } = {}] = presetsSlice.getInitialState().colorPresets;
    expect(getChangedPresets()).toEqual({ 'colorPresets[0]': { mode: 'rgb', color, brightness } });
  });

  describe('in different modes', () => {
    const brightness = { percentage: 35 };
    beforeEach(() => {
      home.report('medium', { mode: 'cct' });
      home.report('bright', { mode: 'cmd' });
    });

    it('sends only the coloured lamp its colour on the colour tab, so that the others stay in their mode', async () => {
      home.show(<BrightnessGroupControl entityId="lamps" lampMode={LampColorMode.RGB} />);
      await press('PageDown');
      expect(home.takeSent()).toEqual([
        ['dark', { type: 'request', color: RED, brightness }, fade],
        ['medium', { type: 'request', brightness }, fade],
        ['bright', { type: 'request', brightness }, fade],
      ]);
      expect(getChangedPresets()).toEqual({});
    });

    it('sends only the white lamp its temperature on the temperature tab', async () => {
      home.show(<BrightnessGroupControl entityId="lamps" lampMode={LampColorMode.CCT} />);
      await press('PageDown');
      expect(home.takeSent()).toEqual([
        ['dark', { type: 'request', brightness }, fade],
        ['medium', { type: 'request', temperature: 3000, brightness }, fade],
        ['bright', { type: 'request', brightness }, fade],
      ]);
      expect(getChangedPresets()).toEqual({});
    });
  });

  it('is disabled as soon as the last lamp is out of reach', async () => {
    home.show(<BrightnessGroupControl entityId="lamps" />);
    await expect.element(slider).not.toHaveAttribute('aria-disabled');

    for (const lamp of ['dark', 'medium', 'bright']) home.connect(lamp, { status: 'offline' });

    await expect.element(slider).toHaveAttribute('aria-disabled', 'true');
  });
});

it('a group of air purifiers keeps its colours, whatever mode the fans are in', async () => {
  const state = { mode: 'general', color: RED, brightness: { percentage: 45 } };
  home.addDevice('purifier', state, { productId: ProductIds.AIR_PUVRA });
  home.addGroup('purifiers', ['purifier']);
  home.show(<BrightnessGroupControl entityId="purifiers" lampMode={LampColorMode.RGB} />);

  await press('PageDown');

  expect(home.takeSent()).toEqual([
    ['purifier', { type: 'request', color: RED, brightness: { percentage: 35 } }, fade],
  ]);
});
