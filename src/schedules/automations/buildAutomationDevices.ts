import type { NamedColor, TemperaturePreset } from '#/core/appConfig/AppConfig';
import { hexToRgb } from '#/core/colors/colorTexts';
import { type DeviceRef, toDeviceRef } from '#/devices/deviceRef';
import { DevicePowerStatus, DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import type { AutomationDevices, DeviceServiceState } from '#/devices/schedules/automation';
import { CleaningStatus, VacuumCleanerWorkingModes } from '#/devices/vacuum';
import type { AirPuvraTaskState } from '../taskEditor/airPuvraTaskState';
import type { EntitySelectionState } from '../taskEditor/entitySelectionState';
import { DEFAULT_BRIGHTNESS, type LampTaskState } from '../taskEditor/lampTaskState';
import { TaskEditLocation } from '../taskEditor/taskEdit';
import type { VacuumTaskState } from '../taskEditor/vacuumTaskState';

/** The state of an automation's editor. */
export interface AutomationStates {
  lampState: LampTaskState;
  vacuumCleanerState: VacuumTaskState;
  airPuvraState: AirPuvraTaskState;
  entityState: EntitySelectionState;
}

export interface Presets {
  colors: readonly NamedColor[];
  temperatures: readonly TemperaturePreset[];
}

/** Returns the chosen devices with their state, grouped by device type. */
export function buildAutomationDevices(
  location: TaskEditLocation,
  states: AutomationStates,
  presets: Presets,
): AutomationDevices[] {
  const builders: [deviceType: string, build: () => DeviceServiceState][] = [
    [DeviceTypes.LIGHT, () => buildLamp(states.lampState, presets, location)],
    [DeviceTypes.ZR2, () => buildVacuum(states.vacuumCleanerState, location)],
  ];
  // The editor for conditions has no fields for air purifiers.
  if (location !== TaskEditLocation.AUTOMATION_EDIT_CONDITION)
    builders.push([DeviceTypes.PQ3, () => buildAirPuvra(states.airPuvraState)]);

  return builders.flatMap(([deviceType, build]) => {
    const isOfType = ({ productId }: DeviceRef) => getDeviceTypeId(productId) === deviceType;
    const { selectedDevices, unknownDevices = [] } = states.entityState;
    const devices = selectedDevices.filter(isOfType);
    return devices.length === 0
      ? []
      : {
          entityInfo: [...devices, ...unknownDevices.filter(isOfType)].map(toDeviceRef),
          service: { state: build(), deviceType },
        };
  });
}

function buildLamp(
  lamp: LampTaskState,
  { colors, temperatures }: Presets,
  location: TaskEditLocation,
): DeviceServiceState {
  const { power, brightness = DEFAULT_BRIGHTNESS, brightnessActive, sceneId, fadeIn = 0, fadeOut = 0 } = lamp;
  const isAction = location === TaskEditLocation.AUTOMATION_EDIT_ACTION;
  if (!power) return { status: DevicePowerStatus.OFF, ...(isAction && { fade: { out: fadeOut } }) };
  const temperature = temperatures.find(({ id }) => id === lamp.temperatureId)?.kelvin;
  const color = hexToRgb(colors.find(({ id }) => id === lamp.colorId)?.color);
  return {
    status: DevicePowerStatus.ON,
    ...(brightnessActive && { brightness: { percentage: brightness } }),
    ...(temperature && { temperature }),
    ...(color && { color }),
    ...(sceneId && { sceneId }),
    ...(isAction && { fade: { in: fadeIn } }),
    ...(isAction && lamp.optionActive && { option: lamp.option }),
  };
}

function buildVacuum(vacuum: VacuumTaskState, location: TaskEditLocation): DeviceServiceState {
  const {
    vacuumCleanerStart: isStarting,
    vacuumCleanerMode: mode,
    vacuumCleanerSuctionPower: power,
  } = vacuum;
  if (vacuum.vacuumCleanerDockStatus) {
    const isTrigger = location === TaskEditLocation.AUTOMATION_EDIT_TRIGGER;
    return {
      working_mode: VacuumCleanerWorkingModes.CHARGE_GO,
      ...(isTrigger && { cleaning: CleaningStatus.ON }),
    };
  }
  if (!isStarting) return { cleaning: CleaningStatus.OFF };
  return {
    ...(mode && { working_mode: mode }),
    cleaning: CleaningStatus.ON,
    ...(power && { suction_power: power }),
  };
}

/**
 * Returns the state for air purifiers. The editor's modes 2 to 4 are the fan levels 1 to 3. Its modes from 5 are the
 * purifier's own modes, which start at 1.
 */
function buildAirPuvra(airPuvra: AirPuvraTaskState): DeviceServiceState {
  const { power, sceneId, runningModeActive, runningMode } = airPuvra;
  if (!power) return { status: DevicePowerStatus.OFF };
  return {
    status: DevicePowerStatus.ON,
    ...(sceneId && { sceneId }),
    ...(runningModeActive &&
      runningMode &&
      (runningMode > 4 ? { run_mode: runningMode - 4 } : { run_mode: 0, p_level: runningMode - 1 })),
  };
}
