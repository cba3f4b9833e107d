import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import { customColors } from '#/core/appConfig/customColors';
import { ProductIds } from '#/core/productIds';
import { createTestStore } from '#/core/store/testing/createTestStore';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import { type DeviceRecord, devicesSlice } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { ColorGroupControl } from './ColorControls';
import { LampColorPresets, LampColorPresetsGroup } from './LampColorPresets';
import { RGB_STATE_KEY } from './presetSlots';
import { getPresetByType, LampPresetMode, presetsSlice } from './presetsSlice';
import { savePreset } from './savePreset';
import { getChangedPresets } from './testing/getChangedPresets';
import { OpenedTab } from './testing/OpenedTab';

// Each lamp has two active presets: a colour and a white. At first, these are blue and 2500 K.

/** Two of the default colours, with their places in the list and the labels of their buttons. */
const BLUE = { place: 0, label: 'blue, 228°, 99 %', color: { red: 2, green: 52, blue: 255 } };
const GREEN = { place: 2, label: 'green, 113°, 93 %', color: { red: 44, green: 255, blue: 17 } };

/** The brightness of all default presets. */
const DEFAULT_BRIGHTNESS = { percentage: 50 };
const transitionTime = 600; // milliseconds

const { COLOR, TEMPERATURE } = LampPresetMode;

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

const openTabOfLamp = (lamp: DeviceRecord, type: LampPresetMode) =>
  home.show(<OpenedTab>{(tab) => <LampColorPresets entity={lamp} type={type} {...tab} />}</OpenedTab>);

describe('on the tab of a lamp', () => {
  let lamp: DeviceRecord;
  beforeEach(() => {
    const playingScene = { mode: 'cmd', active_scene: '117' };
    lamp = home.addDevice('lamp', playingScene);
  });

  it('there is a button for each of the six colours', async () => {
    openTabOfLamp(lamp, COLOR);

    await expect.element(page.getByRole('button')).toHaveLength(6);
  });

  it('only the first preset that is pressed sets the mode, and ends the scene that the lamp plays', async () => {
    openTabOfLamp(lamp, COLOR);

    await presetButton(GREEN.label).click();
    await presetButton(BLUE.label).click();

    const NO_SCENE = '0';
    const brightness = DEFAULT_BRIGHTNESS;
    expect(home.takeSent()).toEqual([
      { to: 'lamp', color: GREEN.color, brightness, mode: 'rgb', transitionTime },
      { to: 'lamp', active_scene: NO_SCENE },
      { to: 'lamp', color: BLUE.color, brightness, transitionTime },
    ]);
  });

  it('the colour that was pressed last is active', async () => {
    openTabOfLamp(lamp, COLOR);
    await expect.poll(getActivePresets).toEqual([BLUE.label]);

    await presetButton(GREEN.label).click();
    expect(getActivePresets()).toEqual([GREEN.label]);
  });

  it('the active white stays the same when a colour is pressed', async () => {
    openTabOfLamp(lamp, COLOR);
    await presetButton(GREEN.label).click();

    openTabOfLamp(lamp, TEMPERATURE);
    await expect.poll(getActivePresets).toEqual(['2500 K']);
  });
});

describe('a preset that is pressed on the tab of a group', () => {
  const setIsEditing = vi.fn();
  let lamp: DeviceRecord;
  beforeEach(() => {
    setIsEditing.mockReset();
    lamp = home.addDevice('lamp', {});
    home.addDevice('other-lamp', {});
    const group = home.addGroup('group', ['lamp', 'other-lamp']);
    home.show(
      <OpenedTab>
        {(tab) => (
          <LampColorPresetsGroup entity={group} type={TEMPERATURE} {...tab} setIsEditing={setIsEditing} />
        )}
      </OpenedTab>,
    );
  });

  it('changes all lamps', async () => {
    await presetButton('4000 K').click();

    expect(home.takeSent()).toEqual([
      { to: 'lamp', temperature: 4000, brightness: DEFAULT_BRIGHTNESS, mode: 'cct', transitionTime },
      { to: 'other-lamp', temperature: 4000, brightness: DEFAULT_BRIGHTNESS, mode: 'cct', transitionTime },
    ]);
  });

  it('marks the tab as busy until the lamps are ready', async () => {
    const UNTIL_READY = 1400; // 700 ms for each of the two lamps
    // No time may pass during the click, however slow the machine is.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());

    await presetButton('4000 K').click();
    expect(setIsEditing.mock.calls).toEqual([[true]]);

    vi.advanceTimersByTime(UNTIL_READY - 1);
    expect(setIsEditing.mock.calls).toEqual([[true]]);

    vi.advanceTimersByTime(1);
    expect(setIsEditing.mock.calls).toEqual([[true], [false]]);
  });

  it('also becomes active on the tab of a lamp in the group', async () => {
    await presetButton('4000 K').click();

    openTabOfLamp(lamp, TEMPERATURE);
    await expect.poll(getActivePresets).toEqual(['4000 K']);
  });
});

// Vacuums have no presets, so the active preset of this lamp is also the group's.
describe('in a group of a vacuum and a lamp whose active colour is green,', () => {
  let group: DeviceGroup;
  beforeEach(() => {
    home.addDevice('vacuum', {}, { productId: ProductIds.ZR2 });
    home.addDevice('lamp', { mode: 'rgb' }, { state: { [RGB_STATE_KEY]: GREEN.place } });
    group = home.addGroup('group', ['vacuum', 'lamp']);
  });

  it('green is active on the tab of the group', async () => {
    home.show(<LampColorPresetsGroup entity={group} type={COLOR} />);
    await expect.poll(getActivePresets).toEqual([GREEN.label]);
  });

  it('a new colour for the group replaces green in the list of presets', async () => {
    const [newColor] = customColors; // red
    // This control is a button that gives the group the new colour.
    home.show(<ColorGroupControl deviceGroupId="group" color={newColor!} />);
    await page.getByRole('button').click();

    const red = { red: 255, green: 0, blue: 0 };
    expect(getChangedPresets(home)).toMatchObject([{ list: 'colorPresets', place: GREEN.place, color: red }]);
  });
});

// There are always six colours and six whites, so an empty list must be damaged.
describe('an empty list of presets', () => {
  const damaged = { colorPresets: [], temperaturePresets: [] };

  it('is shown as the default list', () => {
    const defaults = presetsSlice.getInitialState();
    const selectColorPresets = getPresetByType(LampPresetMode.COLOR);
    expect(selectColorPresets({ presets: damaged })).toBe(defaults.colorPresets);
  });

  it('is replaced by the default list before a lamp’s new white is saved in it', () => {
    // The store begins with the damaged lists, as after a start of the app.
    const reducer: typeof presetsSlice.reducer = (state = damaged, action) =>
      presetsSlice.reducer(state, action);
    const store = createTestStore([{ ...presetsSlice, reducer }, devicesSlice]);

    const newWhite = { brightness: DEFAULT_BRIGHTNESS, temperature: 6000 };
    savePreset('lamp', LampColorMode.CCT, () => newWhite);

    const temperatures = store.getState().presets.temperaturePresets.map(({ temperature }) => temperature);
    // The default whites begin with 2500 K. That one is active, so the new white replaces it.
    expect(temperatures).toEqual([6000, 3000, 3500, 4000, 4500, 5000]);
  });
});

function presetButton(name: string) {
  return page.getByRole('button', { name, exact: true });
}

/** Returns the labels of all active presets on the page. */
function getActivePresets() {
  return [...document.querySelectorAll('[aria-pressed=true]')].map((element) =>
    element.getAttribute('aria-label'),
  );
}
