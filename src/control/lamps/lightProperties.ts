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

/** A property of light that users can set, with the mode that a lamp needs for it. */
export interface LightProperty<T> {
  mode: LampColorMode;
  traitId: string;
  /** Used until the lamp has reported its own value. */
  defaultValue: T;
  /** Used to send changes to single lamps. Groups use these options only for presets. */
  options: SendOptions;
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
