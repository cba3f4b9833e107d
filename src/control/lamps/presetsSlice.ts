import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { RGBColor } from '#/core/colors/colors';
import type { StoreState } from '#/core/store/storeAccess';
import { DefaultBrightness } from '#/devices/defaults';
import { LampColorMode } from '#/devices/lampColorMode';

export interface LampPreset {
  mode: LampColorMode;
  brightness: { percentage: number };
  /** Only for colour presets. */
  color?: RGBColor;
  /** Only for temperature presets, in kelvin. */
  temperature?: number;
}

export const LampPresetMode = { TEMPERATURE: 'Temperature', COLOR: 'Color' } as const;
export type LampPresetMode = (typeof LampPresetMode)[keyof typeof LampPresetMode];

/** The presets are shared by all lamps, groups and rooms. */
export interface PresetsState {
  colorPresets: LampPreset[];
  temperaturePresets: LampPreset[];
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    presets: PresetsState;
  }
}

const colorPreset = (red: number, green: number, blue: number): LampPreset => ({
  mode: LampColorMode.RGB,
  brightness: DefaultBrightness,
  color: { red, green, blue },
});

const initialState: PresetsState = {
  colorPresets: [
    colorPreset(2, 52, 255),
    colorPreset(255, 1, 113),
    colorPreset(44, 255, 17),
    colorPreset(255, 213, 8),
    colorPreset(255, 224, 224),
    colorPreset(255, 229, 82),
  ],
  temperaturePresets: [2500, 3000, 3500, 4000, 4500, 5000].map((temperature) => ({
    mode: LampColorMode.CCT,
    brightness: DefaultBrightness,
    temperature,
  })),
};

type Change = PayloadAction<{ slot: number; preset: LampPreset }>;

/** Replaces one preset. A list with the wrong length is damaged, so it is reset first. */
const replaceIn =
  (list: keyof PresetsState) =>
  (state: PresetsState, { payload }: Change) => {
    const presets = state[list].length === initialState[list].length ? state[list] : initialState[list];
    state[list] = presets.map((preset, slot) => (slot === payload.slot ? payload.preset : preset));
  };

export const presetsSlice = createSlice({
  name: 'presets',
  initialState,
  reducers: {
    changeColorPreset: replaceIn('colorPresets'),
    changeTemperaturePreset: replaceIn('temperaturePresets'),
    logout: () => initialState,
  },
});

export const presetsActions = presetsSlice.actions;

type WithPresets = Pick<StoreState, 'presets'>;

export const getPresetBySlot =
  (slot: number, mode: LampColorMode) =>
  ({ presets }: WithPresets): LampPreset | undefined =>
    presets[mode === LampColorMode.RGB ? 'colorPresets' : 'temperaturePresets'][slot];

export const getPresetByType =
  (type?: LampPresetMode) =>
  ({ presets }: WithPresets): LampPreset[] => {
    const list = type === LampPresetMode.COLOR ? 'colorPresets' : 'temperaturePresets';
    return presets[list].length > 0 ? presets[list] : initialState[list];
  };
