import type { DeviceMessage } from '#/communication/clients/deviceClient';
import { DefaultColorTempTransitionTime, DefaultColorTransitionTime } from '#/devices/defaults';
import type { LampColorMode } from '#/devices/lampColorMode';
import type { LampPreset } from './presetsSlice';

/** Counts the changes since a widget's tab was opened, from 1 on; the first one also sets the lamp's mode. */
export interface ChangeCounter {
  counter?: number;
  setCounter?(counter: number): void;
}

export interface PresetCircleProps extends LampPreset, ChangeCounter {
  /** The place of the preset in its row. */
  presetIndex: number;
  /** What a screen reader calls it. */
  name?: string;
}

export const COLOR_OPTIONS = { transitionTime: DefaultColorTransitionTime };
export const TEMPERATURE_OPTIONS = { transitionTime: DefaultColorTempTransitionTime };

/** Counts a change and tells whether it was the first. */
export function countChange({ counter, setCounter }: ChangeCounter): boolean {
  if (counter && setCounter) setCounter(counter + 1);
  return counter === 1;
}

export const withMode = (brightness: LampPreset['brightness'], mode: LampColorMode | false): DeviceMessage =>
  mode ? { brightness, mode } : { brightness };
