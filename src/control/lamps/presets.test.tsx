import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { customColors } from '#/core/appConfig/customColors';
import { ProductIds } from '#/core/productIds';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { openTestControls } from '../testing/openTestControls';
import { ColorGroupControl } from './ColorControls';
import { LampColorPresets, LampColorPresetsGroup } from './LampColorPresets';
import { RGB_STATE_KEY } from './presetSlots';
import { getPresetByType, LampPresetMode, presetsSlice } from './presetsSlice';
import { savePreset } from './savePreset';

vi.mock('#/communication/cloud/socket/socket');

const { getInitialState } = presetsSlice;
const brightness = { percentage: 50 };
const transition = { transitionTime: 600 };
const circle = (name: string) => page.getByRole('button', { name, exact: true });
const getActive = () =>
  [...document.querySelectorAll('[aria-pressed=true]')].map((element) => element.getAttribute('aria-label'));

/** A tab of a lamp's widget that was just opened. */
function Tab({ isGroup, type }: { isGroup?: boolean; type: LampPresetMode }) {
  const [counter, setCounter] = useState(1);
  const [isEditing, setIsEditing] = useState(false);
  const row = { type, counter, setCounter };
  if (!isGroup) return <LampColorPresets entity={{ localDeviceId: 'a' } as DeviceRecord} {...row} />;
  return (
    <div aria-busy={isEditing}>
      <LampColorPresetsGroup
        entity={{ id: 'g', name: 'g', type: 'group', devices: [] }}
        setIsEditing={setIsEditing}
        {...row}
      />
    </div>
  );
}

test('the first preset chosen on a tab also sets the mode and ends the scene', async () => {
  const home = openTestControls();
  home.addDevice('a', { mode: 'cmd', active_scene: '117' });
  home.show(<Tab type={LampPresetMode.COLOR} />);
  await circle('green, 113°, 93 %').click();
  const [third, first] = [getInitialState().colorPresets[2]!, getInitialState().colorPresets[0]!];
  expect(home.takeSent()).toEqual([
    ['a', { type: 'request', brightness, mode: 'rgb', color: third.color }, transition],
    ['a', { type: 'request', active_scene: '0' }, {}],
  ]);
  expect(getActive()).toEqual(['green, 113°, 93 %']);
  await circle('blue, 228°, 99 %').click();
  expect(home.takeSent()).toEqual([['a', { type: 'request', brightness, color: first.color }, transition]]);
  // The temperatures have a separate active preset.
  home.show(<Tab type={LampPresetMode.TEMPERATURE} />);
  await expect.element(circle('2500 K')).toHaveAttribute('aria-pressed', 'true');
});

test('a preset for a group is sent to all its lamps, and the group is busy for a while', async () => {
  const home = openTestControls();
  home.addDevice('a', {});
  home.addDevice('b', {});
  home.addGroup('g', ['a', 'b']);
  home.show(<Tab isGroup type={LampPresetMode.TEMPERATURE} />);
  await circle('4000 K').click();
  const message = { type: 'request', brightness, mode: 'cct', temperature: 4000 };
  expect(home.takeSent()).toEqual([
    ['a', message, transition],
    ['b', message, transition],
  ]);
  const busy = () => document.querySelector('[aria-busy=true]');
  expect(busy()).not.toBeNull();
  await vi.waitFor(() => expect(busy()).toBeNull());
  home.show(<Tab type={LampPresetMode.TEMPERATURE} />);
  await expect.element(circle('4000 K')).toHaveAttribute('aria-pressed', 'true');
});

test('in a room that begins with a vacuum, the active preset is that of the first lamp', async () => {
  const home = openTestControls();
  home.addDevice('vacuum', {}, { productId: ProductIds.ZR2 });
  home.addDevice('a', { mode: 'rgb' });
  home.addGroup('g', ['vacuum', 'a']);
  home.store.dispatch(deviceActions.setDeviceState({ localDeviceId: 'a', key: RGB_STATE_KEY, state: 2 }));
  const [red] = customColors;
  home.show(
    <>
      <Tab isGroup type={LampPresetMode.COLOR} />
      <ColorGroupControl deviceGroupId="g" color={red!} />
    </>,
  );
  await expect.poll(getActive).toEqual(['green, 113°, 93 %']);
  await page.getByRole('button').last().click();
  const before = getInitialState().colorPresets;
  const { colorPresets } = home.store.getState().presets;
  expect(colorPresets.flatMap((preset, slot) => (preset === before[slot] ? [] : slot))).toEqual([2]);
});

test('a damaged list of presets is repaired when a lamp changes', () => {
  const whole = getInitialState();
  const damaged = { colorPresets: [], temperaturePresets: [] };
  expect(getPresetByType(LampPresetMode.COLOR)({ presets: damaged })).toBe(whole.colorPresets);
  const reducer: typeof presetsSlice.reducer = (state = damaged, action) =>
    presetsSlice.reducer(state, action);
  const store = createTestStore([{ ...presetsSlice, reducer }, devicesSlice]);
  savePreset('a', LampColorMode.CCT, () => ({ brightness, temperature: 6000 }));
  expect(store.getState().presets.temperaturePresets.map(({ temperature }) => temperature)).toEqual([
    6000, 3000, 3500, 4000, 4500, 5000,
  ]);
});
