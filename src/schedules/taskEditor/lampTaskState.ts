import type { NamedColor, TemperaturePreset } from '#/core/appConfig/AppConfig';
import { rgbToHex } from '#/core/colors/colorTexts';
import { DefaultBrightness } from '#/devices/defaults';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import type { DeviceServiceState } from '#/devices/schedules/automation';
import { fieldsOf } from './fieldActions';
import { getEditedState, TaskEditLocation, type TaskEditParams } from './taskEdit';

/** The values of an editor's fields for lamps. */
export interface LampTaskState {
  power: boolean;
  /** In percent. */
  brightness?: number;
  /** Whether the brightness is used. Missing for routines and timers, which always use it. */
  brightnessActive?: boolean;
  sceneId?: number;
  temperatureId?: number;
  colorId?: number;
  /** In milliseconds. */
  fadeIn?: number;
  /** In milliseconds. */
  fadeOut?: number;
  /** The edited action's option. The editor has no field for it, and keeps it unless the action switches lamps off. */
  option?: DeviceServiceState['option'];
  optionActive?: boolean;
}

export const LampTaskActionVariants = {
  SET_POWER_STATE: 'setPowerState',
  SET_BRIGHTNESS: 'setBrightness',
  SET_BRIGHTNESS_ACTIVE: 'setBrightnessActive',
  SET_SCENE_ID: 'setSceneId',
  SET_TEMPERATURE_ID: 'setTemperatureId',
  SET_COLOR_ID: 'setColorId',
  SET_FADE_IN: 'setFadeIn',
  SET_FADE_OUT: 'setFadeOut',
  SET_OPTION: 'setOption',
  SET_OPTION_ACTIVE: 'setOptionActive',
} as const;

const { reducer, actionOf } = fieldsOf<LampTaskState>()({
  setPowerState: 'power',
  setBrightness: 'brightness',
  setBrightnessActive: 'brightnessActive',
  setSceneId: 'sceneId',
  setTemperatureId: 'temperatureId',
  setColorId: 'colorId',
  setFadeIn: 'fadeIn',
  setFadeOut: 'fadeOut',
  setOption: 'option',
  setOptionActive: 'optionActive',
});

export const lampReducer = reducer;

export const lampActions = {
  setPower: actionOf(LampTaskActionVariants.SET_POWER_STATE),
  setBrightness: actionOf(LampTaskActionVariants.SET_BRIGHTNESS),
  setBrightnessActive: actionOf(LampTaskActionVariants.SET_BRIGHTNESS_ACTIVE),
  setSceneId: actionOf(LampTaskActionVariants.SET_SCENE_ID),
  setTemperatureId: actionOf(LampTaskActionVariants.SET_TEMPERATURE_ID),
  setColorId: actionOf(LampTaskActionVariants.SET_COLOR_ID),
  setFadeIn: actionOf(LampTaskActionVariants.SET_FADE_IN),
  setFadeOut: actionOf(LampTaskActionVariants.SET_FADE_OUT),
  setOption: actionOf(LampTaskActionVariants.SET_OPTION),
  setOptionActive: actionOf(LampTaskActionVariants.SET_OPTION_ACTIVE),
};

export const DEFAULT_BRIGHTNESS = DefaultBrightness.percentage;

/** The value of `option` if the edited action has none. It is saved only if `optionActive` is set. */
const DEFAULT_OPTION = { offset: '60', status: DevicePowerStatus.OFF };

export function generateLampInitialState(
  location: TaskEditLocation,
  params: TaskEditParams,
  colors: readonly NamedColor[],
  temperatures: readonly TemperaturePreset[],
): LampTaskState {
  if (location === TaskEditLocation.EDIT_TASK) {
    const { power = true, brightness, sceneId } = params.task?.lampTask ?? {};
    return { power, brightness: brightness || DEFAULT_BRIGHTNESS, sceneId: sceneId || undefined };
  }
  if (location === TaskEditLocation.SIRI)
    return { power: true, brightness: DEFAULT_BRIGHTNESS, brightnessActive: false };

  const state = getEditedState(location, params);
  const { status, brightness, sceneId, temperature, fade, option } = state;
  const color = rgbToHex(state.color);
  return {
    power: !status || status === DevicePowerStatus.ON,
    brightness: brightness?.percentage ?? DEFAULT_BRIGHTNESS,
    brightnessActive: Boolean(brightness),
    sceneId: sceneId || undefined,
    temperatureId: temperatures.find(({ kelvin }) => kelvin === temperature)?.id,
    colorId: colors.find((preset) => preset.color.toLowerCase() === color)?.id,
    ...(location === TaskEditLocation.AUTOMATION_EDIT_ACTION && {
      fadeIn: fade?.in ?? 0,
      fadeOut: fade?.out ?? 0,
      option: option ?? DEFAULT_OPTION,
      optionActive: Boolean(option),
    }),
  };
}
