import type { SendOptions } from '#/communication/messages/deviceMessage';
import type { RGBColor } from '#/core/colors/colors';
import {
  DefaultColorTemperature,
  DefaultColorTempTransitionTime,
  DefaultColorTransitionTime,
  DefaultRGBColor,
} from '#/devices/defaults';
import { LampColorMode } from '#/devices/lampColorMode';
import { ColorTemperatureTraitId, ColorTraitId } from '#/devices/products/traitIds';

/** What light can be set to, with the mode that a lamp needs for it. */
export interface LightProperty<T> {
  mode: LampColorMode;
  traitId: string;
  /** Until the lamp has reported its own. */
  defaultValue: T;
  /** For a single lamp, and for presets. */
  options: SendOptions;
  /** Its name in a preset. */
  presetKey: 'color' | 'temperature';
}

export const lightColor: LightProperty<RGBColor> = {
  mode: LampColorMode.RGB,
  traitId: ColorTraitId,
  defaultValue: DefaultRGBColor,
  options: { transitionTime: DefaultColorTransitionTime },
  presetKey: 'color',
};

/** In kelvin. */
export const lightTemperature: LightProperty<number> = {
  mode: LampColorMode.CCT,
  traitId: ColorTemperatureTraitId,
  defaultValue: DefaultColorTemperature,
  options: { transitionTime: DefaultColorTempTransitionTime },
  presetKey: 'temperature',
};
