import { describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { deviceActions } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { openTestControls } from '../testing/openTestControls';
import { BrightnessControl } from './BrightnessControl';
import { BrightnessGroupControl } from './BrightnessGroupControl';
import { CCT_STATE_KEY, RGB_STATE_KEY } from './presetSlots';
import { presetsSlice } from './presetsSlice';

vi.mock('#/communication/cloud/socket/socket');

const red = { red: 255, green: 0, blue: 0 };
const options = { transitionTime: 200 };
const untouched = presetsSlice.getInitialState();
const slider = page.getByRole('slider');

async function press(key: string) {
  await expect.element(slider).toBeVisible();
  (slider.element() as HTMLElement).focus();
  await userEvent.keyboard(`{${key}}`);
}

/** Returns the presets that differ from the defaults, each with its list and index. */
function getChangedPresets({ store }: ReturnType<typeof openTestControls>) {
  const now = store.getState().presets;
  return (['colorPresets', 'temperaturePresets'] as const).flatMap((list) =>
    now[list].flatMap((preset, slot) => (preset === untouched[list][slot] ? [] : [[list, slot, preset]])),
  );
}

describe('one lamp', () => {
  const brightness = { percentage: 60 };
  test.each<[string, DeviceState, LampColorMode | undefined, sent: DeviceState, preset: unknown]>([
    [
      'in colour, on a tile',
      { mode: 'rgb', color: red },
      undefined,
      {},
      ['colorPresets', 2, { mode: 'rgb', color: red, brightness }],
    ],
    [
      'in white, on a tile',
      { mode: 'cct' },
      undefined,
      {},
      ['temperaturePresets', 4, { mode: 'cct', temperature: 2700, brightness }],
    ],
    [
      'in white, on the colour tab',
      { mode: 'cct', temperature: 3000, color: red },
      LampColorMode.RGB,
      { color: red },
      ['temperaturePresets', 4, { mode: 'cct', temperature: 3000, brightness }],
    ],
    [
      'on the temperature tab',
      { mode: 'cct', temperature: 3000 },
      LampColorMode.CCT,
      { temperature: 3000 },
      ['temperaturePresets', 4, { mode: 'cct', temperature: 3000, brightness }],
    ],
    ['while playing a scene', { mode: 'cmd', active_scene: '117' }, LampColorMode.SCENE, {}, undefined],
  ])('can be dimmed %s', async (_, state, lampMode, sent, preset) => {
    const home = openTestControls();
    home.addDevice('a', { ...state, brightness: { percentage: 50 } });
    for (const [key, slot] of [
      [RGB_STATE_KEY, 2],
      [CCT_STATE_KEY, 4],
    ] as const) {
      home.store.dispatch(deviceActions.setDeviceState({ localDeviceId: 'a', key, state: slot }));
    }
    home.show(<BrightnessControl localDeviceId="a" lampMode={lampMode} />);
    await press('PageUp');
    expect(home.takeSent()).toEqual([['a', { type: 'request', ...sent, brightness }, options]]);
    expect(getChangedPresets(home)).toEqual(preset ? [preset] : []);
  });

  test('at 0 percent is reset to 1 percent, once and without changing a preset', async () => {
    const home = openTestControls();
    home.addDevice('a', { brightness: { percentage: 0 } });
    home.connect('a', { status: 'connecting' });
    home.show(<BrightnessControl localDeviceId="a" />);
    await expect.element(slider).toHaveTextContent('1%');
    home.connect('a');
    await expect.element(slider).not.toHaveAttribute('aria-disabled');
    home.report('a', { brightness: { percentage: 0 }, status: 'on' });
    expect(home.takeSent()).toEqual([['a', { type: 'request', brightness: { percentage: 1 } }, options]]);
    expect(getChangedPresets(home)).toEqual([]);
  });

  test('without a name is labelled "Brightness" for screen readers', async () => {
    const home = openTestControls();
    home.addDevice('a', {}, { name: undefined });
    home.show(<BrightnessControl localDeviceId="a" />);
    await expect.element(slider).toHaveAccessibleName('Brightness');
  });

  test('out of reach is shown as off, and can’t be dimmed', async () => {
    const home = openTestControls();
    home.addDevice('a', { status: 'on', mode: 'rgb', color: red, brightness: { percentage: 50 } });
    home.show(<BrightnessControl localDeviceId="a" />);
    const isLit = () => slider.element().querySelector('stop[stop-color="#ff0000"]') !== null;
    await expect.poll(isLit).toBe(true);
    home.connect('a', { status: 'unreachable' });
    await expect.poll(isLit).toBe(false);
    await press('PageUp');
    expect(home.takeSent()).toEqual([]);
    await expect.element(slider).toHaveAttribute('aria-disabled', 'true');
  });
});

describe('a group', () => {
  const lamps = { a: 30, b: 45, c: 60, away: 99 };
  function openGroup(state: DeviceState) {
    const home = openTestControls();
    for (const [id, percentage] of Object.entries(lamps)) {
      home.addDevice(id, { ...state, brightness: { percentage } });
    }
    home.connect('away', { status: 'offline' });
    home.addGroup('g', Object.keys(lamps));
    return home;
  }

  test('shows the mean of its connected lamps, and sets them all to the same brightness', async () => {
    const home = openGroup({ mode: 'rgb', color: red });
    home.report('b', { color: { red: 0, green: 0, blue: 255 } });
    home.show(<BrightnessGroupControl entityId="g" lampMode={LampColorMode.RGB} />);
    await expect.element(slider).toHaveTextContent('45%');
    await press('PageUp');
    const brightness = { percentage: 55 };
    const message = { type: 'request', color: red, brightness };
    expect(home.takeSent()).toEqual([
      ['a', message, options],
      ['b', { ...message, color: { red: 0, green: 0, blue: 255 } }, options],
      ['c', message, options],
    ]);
    // The lamps have different colours, so only the brightness of the preset changes.
    const { color } = untouched.colorPresets[0]!;
    expect(getChangedPresets(home)).toEqual([['colorPresets', 0, { mode: 'rgb', color, brightness }]]);
  });

  test.each([
    [LampColorMode.RGB, [{ color: red }, {}, {}]],
    [LampColorMode.CCT, [{}, { temperature: 3000 }, {}]],
  ])('of lamps in different modes keeps their light and the presets on the "%s" tab', async (tab, kept) => {
    const home = openGroup({ mode: 'rgb', color: red, temperature: 3000 });
    home.report('b', { mode: 'cct' });
    home.report('c', { mode: 'cmd' });
    home.show(<BrightnessGroupControl entityId="g" lampMode={tab} />);
    await press('PageDown');
    const message = { type: 'request', brightness: { percentage: 35 } };
    expect(home.takeSent().map(([, sent]) => sent)).toEqual(kept.map((own) => ({ ...message, ...own })));
    expect(getChangedPresets(home)).toEqual([]);
  });

  test('of purifiers keeps their colours, whatever mode their fans are in', async () => {
    const home = openTestControls();
    const state = { mode: 'general', color: red, brightness: { percentage: 45 } };
    home.addDevice('a', state, { productId: ProductIds.AIR_PUVRA });
    home.addGroup('g', ['a']);
    home.show(<BrightnessGroupControl entityId="g" lampMode={LampColorMode.RGB} />);
    await press('PageDown');
    const message = { type: 'request', color: red, brightness: { percentage: 35 } };
    expect(home.takeSent()).toEqual([['a', message, options]]);
  });

  test('is disabled as soon as its last lamp is out of reach', async () => {
    const home = openGroup({});
    home.show(<BrightnessGroupControl entityId="g" />);
    await expect.element(slider).not.toHaveAttribute('aria-disabled');
    for (const id of Object.keys(lamps)) home.connect(id, { status: 'offline' });
    await expect.element(slider).toHaveAttribute('aria-disabled', 'true');
  });
});
