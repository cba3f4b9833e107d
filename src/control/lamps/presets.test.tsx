import { useState } from 'react';
import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { customColors } from '#/core/appConfig/customColors';
import { ProductIds } from '#/core/productIds';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { openTestControls } from '../testing/openTestControls';
import { ColorGroupControl } from './ColorControls';
import { LampColorPresets, LampColorPresetsGroup } from './LampColorPresets';
import { RGB_STATE_KEY } from './presetSlots';
import { getPresetByType, LampPresetMode, presetsSlice } from './presetsSlice';
import { savePreset } from './savePreset';
import { getChangedPresets } from './testing/changedPresets';

const presetButton = (name: string) => page.getByRole('button', { name, exact: true });
const getActivePresets = () =>
  [...document.querySelectorAll('[aria-pressed=true]')].map((element) => element.getAttribute('aria-label'));

// These presets are in the app's first list of colours.
const BLUE = { name: 'blue, 228°, 99 %', color: { red: 2, green: 52, blue: 255 } };
const GREEN = { name: 'green, 113°, 93 %', color: { red: 44, green: 255, blue: 17 } };

const brightness = { percentage: 50 };
const fade = { transitionTime: 600 };

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('the presets of a lamp', () => {
  beforeEach(() => home.addDevice('lamp', { mode: 'cmd', active_scene: '117' }));

  it('also set the mode with the first change, and end the scene', async () => {
    home.show(<LampTab type={LampPresetMode.COLOR} />);

    await presetButton(GREEN.name).click();
    expect(home.takeSent()).toEqual([
      ['lamp', { type: 'request', brightness, mode: 'rgb', color: GREEN.color }, fade],
      ['lamp', { type: 'request', active_scene: '0' }, {}],
    ]);

    await presetButton(BLUE.name).click();
    expect(home.takeSent()).toEqual([['lamp', { type: 'request', brightness, color: BLUE.color }, fade]]);
  });

  it('show the active colour, and separately the active temperature', async () => {
    home.show(<LampTab type={LampPresetMode.COLOR} />);
    await presetButton(GREEN.name).click();
    expect(getActivePresets()).toEqual([GREEN.name]);

    home.show(<LampTab type={LampPresetMode.TEMPERATURE} />);
    await expect.poll(getActivePresets).toEqual(['2500 K']);
  });
});

describe('the presets of a group', () => {
  it('change all its lamps, during which the group is marked as changing', async () => {
    home.addDevice('left', {});
    home.addDevice('right', {});
    home.addGroup('group', ['left', 'right']);
    home.show(<GroupTab type={LampPresetMode.TEMPERATURE} />);

    await presetButton('4000 K').click();

    const message = { type: 'request', brightness, mode: 'cct', temperature: 4000 };
    expect(home.takeSent()).toEqual([
      ['left', message, fade],
      ['right', message, fade],
    ]);
    const isChanging = () => document.querySelector('[aria-busy=true]') !== null;
    expect(isChanging()).toBe(true);
    await expect.poll(isChanging).toBe(false);
  });

  it('become the active ones of its lamps', async () => {
    home.addDevice('lamp', {});
    home.addGroup('group', ['lamp']);
    home.show(<GroupTab type={LampPresetMode.TEMPERATURE} />);
    await presetButton('4000 K').click();

    home.show(<LampTab type={LampPresetMode.TEMPERATURE} />);
    await expect.poll(getActivePresets).toEqual(['4000 K']);
  });

  describe('in a room that begins with a vacuum', () => {
    beforeEach(() => {
      home.addDevice('vacuum', {}, { productId: ProductIds.ZR2 });
      home.addDevice('lamp', { mode: 'rgb' });
      home.addGroup('group', ['vacuum', 'lamp']);
      const greenIsActive = { localDeviceId: 'lamp', key: RGB_STATE_KEY, state: 2 };
      home.store.dispatch(deviceActions.setDeviceState(greenIsActive));
    });

    it('show the active one of the first lamp', async () => {
      home.show(<GroupTab type={LampPresetMode.COLOR} />);
      await expect.poll(getActivePresets).toEqual([GREEN.name]);
    });

    it('get a new colour in place of the first lamp’s active one', async () => {
      const [color] = customColors;
      home.show(<ColorGroupControl deviceGroupId="group" color={color!} />);
      await page.getByRole('button').click();
      expect(Object.keys(getChangedPresets())).toEqual(['colorPresets[2]']);
    });
  });
});

describe('a damaged list of presets', () => {
  const damaged = { colorPresets: [], temperaturePresets: [] };

  it('is shown as the default list', () => {
    const { colorPresets } = presetsSlice.getInitialState();
    expect(getPresetByType(LampPresetMode.COLOR)({ presets: damaged })).toBe(colorPresets);
  });

  it('is repaired when a lamp changes', () => {
    const reducer: typeof presetsSlice.reducer = (state = damaged, action) =>
      presetsSlice.reducer(state, action);
    const store = createTestStore([{ ...presetsSlice, reducer }, devicesSlice]);

    savePreset('lamp', LampColorMode.CCT, () => ({ brightness, temperature: 6000 }));

    const temperatures = store.getState().presets.temperaturePresets.map(({ temperature }) => temperature);
    expect(temperatures).toEqual([6000, 3000, 3500, 4000, 4500, 5000]);
  });
});

/** A tab that was just opened for the device "lamp". */
function LampTab({ type }: { type: LampPresetMode }) {
  const [counter, setCounter] = useState(1);
  return (
    <LampColorPresets
      entity={createColourLamp('lamp')}
      type={type}
      counter={counter}
      setCounter={setCounter}
    />
  );
}

/** A tab that was just opened for the group "group". */
function GroupTab({ type }: { type: LampPresetMode }) {
  const [counter, setCounter] = useState(1);
  const [isEditing, setIsEditing] = useState(false);
  return (
    <div aria-busy={isEditing}>
      <LampColorPresetsGroup
        entity={{ id: 'group', name: 'group', type: 'group', devices: [] }}
        type={type}
        counter={counter}
        setCounter={setCounter}
        setIsEditing={setIsEditing}
      />
    </div>
  );
}
