/*
 * Reduces the editor's draft to the single command that a voice shortcut can carry. The type of
 * the selected devices decides which part of the draft is read, and one function per type turns
 * that part into a message key, a value and an optional second setting. Those functions return at
 * the first choice that applies, so the order of their checks is the precedence between choices.
 * The result goes to `getShortcutConfig` together with the target.
 */
import type { NamedColor, TemperaturePreset } from '#/core/appConfig/AppConfig';
import { hexToRgb } from '#/core/colors/colorTexts';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { DevicePowerStatus, DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { VacuumCleanerWorkingModes } from '#/devices/vacuum';
import type { AirPuvraTaskState } from '#/schedules/taskEditor/airPuvraTaskState';
import type { EntitySelectionState } from '#/schedules/taskEditor/entitySelectionState';
import type { LampTaskState } from '#/schedules/taskEditor/lampTaskState';
import type { VacuumTaskState } from '#/schedules/taskEditor/vacuumTaskState';
import { Cleaning, getShortcutConfig, MessageKeyForSiri, type ShortcutConfig } from './shortcutConfig';

/**
 * The third element travels in the same command as the value, such as a brightness next to a
 * colour.
 */
type Action = [msgKey: MessageKeyForSiri, value: unknown, option?: number];

export interface Presets {
  colors: readonly NamedColor[];
  temperatures: readonly TemperaturePreset[];
}

/**
 * Picks a scene first, then a colour, then a white. The power switch counts only if none of them
 * is found.
 */
function lampAction(lamp: LampTaskState, { colors, temperatures }: Presets): Action {
  const { power, sceneId, colorId, temperatureId } = lamp;
  // The editor keeps a brightness even while it is inactive, so the flag decides whether it is
  // sent.
  const brightness = lamp.brightnessActive ? lamp.brightness : undefined;
  if (sceneId) return [MessageKeyForSiri.scene, sceneId, brightness];
  // An id without a matching preset yields undefined and falls through to the next choice.
  const color = colors.find(({ id }) => id === colorId)?.color;
  if (color) return [MessageKeyForSiri.color, hexToRgb(color), brightness];
  const kelvin = temperatures.find(({ id }) => id === temperatureId)?.kelvin;
  if (kelvin) return [MessageKeyForSiri.temperature, kelvin, brightness];
  return power
    ? [MessageKeyForSiri.status, DevicePowerStatus.ON, brightness]
    : [MessageKeyForSiri.status, DevicePowerStatus.OFF];
}

/**
 * Checks the dock before the start switch, because docking is valid while "Start" is off.
 */
function vacuumAction(vacuum: VacuumTaskState): Action {
  const { vacuumCleanerMode: mode, vacuumCleanerSuctionPower: suction } = vacuum;
  if (vacuum.vacuumCleanerDockStatus)
    return [MessageKeyForSiri.workingmode, VacuumCleanerWorkingModes.CHARGE_GO];
  if (!vacuum.vacuumCleanerStart) return [MessageKeyForSiri.cleaning, Cleaning.OFF];
  // Suction is the second setting of a mode but becomes the value itself when no mode is chosen.
  // Mode 3 with suction 2 gives `workingmode`, 3, 2; suction 2 alone gives `suction`, 2.
  if (mode) return [MessageKeyForSiri.workingmode, mode, suction];
  return suction ? [MessageKeyForSiri.suction, suction] : [MessageKeyForSiri.cleaning, Cleaning.ON];
}

function purifierAction({ power, sceneId, runningModeActive, runningMode }: AirPuvraTaskState): Action {
  if (!power) return [MessageKeyForSiri.status, DevicePowerStatus.OFF];
  if (sceneId) return [MessageKeyForSiri.scene, sceneId];
  // A mode left over in the draft is ignored while its switch is off.
  if (!runningModeActive || !runningMode) return [MessageKeyForSiri.status, DevicePowerStatus.ON];
  // The editor's modes 2 to 4 are fan levels 1 to 3. Its modes from 5 are the purifier's own modes, numbered from 1.
  const isLevel = runningMode < 5;
  // Editor mode 3 gives value 0 with level 2, and editor mode 7 gives value 3 without a level.
  return isLevel
    ? [MessageKeyForSiri.runningmode, 0, runningMode - 1]
    : [MessageKeyForSiri.runningmode, runningMode - 4];
}

export interface ShortcutDraft {
  entities: Pick<EntitySelectionState, 'selectedDevices' | 'selectedDeviceGroups'>;
  lamp: LampTaskState;
  vacuum: VacuumTaskState;
  airPuvra: AirPuvraTaskState;
}

/**
 * One matching device is enough, and an empty list has no type.
 */
export const hasType = (devices: readonly DeviceRecord[], type: string): boolean =>
  devices.some(({ productId }) => getDeviceTypeId(productId) === type);

/** Returns the shortcut that the editor describes, or null if no device is selected that can run one. */
export function buildShortcut(draft: ShortcutDraft, presets: Presets, title: string): ShortcutConfig | null {
  const { selectedDevices, selectedDeviceGroups } = draft.entities;
  // A selected group takes precedence over its devices, and just the first entry is used.
  const target = selectedDeviceGroups[0] ?? selectedDevices[0];
  const action = () => {
    if (hasType(selectedDevices, DeviceTypes.LIGHT)) return lampAction(draft.lamp, presets);
    if (hasType(selectedDevices, DeviceTypes.ZR2)) return vacuumAction(draft.vacuum);
    return hasType(selectedDevices, DeviceTypes.PQ3) ? purifierAction(draft.airPuvra) : null;
  };
  // The empty array stands in for a null action, so that the destructuring does not throw and
  // `msgKey` is undefined.
  const [msgKey, value, option] = action() ?? [];
  return target && msgKey ? getShortcutConfig(target, msgKey, value, title, option) : null;
}
