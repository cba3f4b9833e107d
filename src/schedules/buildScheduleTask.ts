import { composeSelectionName } from '#/devices/composeSelectionName';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import type {
  AirPuvraTask,
  LampTask,
  ScheduleTask,
  VacuumCleanerTask,
} from '#/devices/schedules/scheduleTask';
import type { AirPuvraTaskState } from './taskEditor/airPuvraTaskState';
import type { EntitySelectionState } from './taskEditor/entitySelectionState';
import type { LampTaskState } from './taskEditor/lampTaskState';
import type { VacuumTaskState } from './taskEditor/vacuumTaskState';

export interface TaskEditorStates {
  lamp: LampTaskState;
  vacuum: VacuumTaskState;
  airPuvra: AirPuvraTaskState;
  entities: EntitySelectionState;
}

/** Returns the task to store. It contains only the choices for the first device's type. */
export function buildScheduleTask({ lamp, vacuum, airPuvra, entities }: TaskEditorStates): ScheduleTask {
  const { selectedDevices, selectedRooms, selectedDeviceGroups, unknownDevices = [] } = entities;
  const type = getDeviceTypeId(selectedDevices[0]?.productId);
  const unknown = unknownDevices.filter(({ productId }) => getDeviceTypeId(productId) === type);
  return {
    name: composeSelectionName(selectedDevices, selectedRooms, selectedDeviceGroups),
    devices: [...selectedDevices, ...unknown].map(({ localDeviceId }) => localDeviceId).filter(Boolean),
    rooms: selectedRooms.map(({ id }) => id),
    groups: selectedDeviceGroups.map(({ id }) => id),
    ...(type === DeviceTypes.LIGHT && { lampTask: buildLampTask(lamp) }),
    ...(type === DeviceTypes.ZR2 && { vacuumCleanerTask: buildVacuumTask(vacuum) }),
    ...(type === DeviceTypes.PQ3 && { airPuvraTask: buildAirPuvraTask(airPuvra) }),
  };
}

const buildLampTask = ({ power, brightness, sceneId }: LampTaskState): LampTask => ({
  power,
  brightness: (power && brightness) || 0,
  sceneId: (power && sceneId) || 0,
});

function buildVacuumTask(choice: VacuumTaskState): VacuumCleanerTask {
  const { vacuumCleanerStart: start, vacuumCleanerMode: mode, vacuumCleanerSuctionPower: power } = choice;
  if (choice.vacuumCleanerDockStatus) return { dock: true };
  return { start, ...(start && mode && { mode }), ...(start && power && { suctionPower: power }) };
}

function buildAirPuvraTask(choice: AirPuvraTaskState): AirPuvraTask {
  const { power, sceneId, runningModeActive, runningMode, duration, powerOffOption } = choice;
  if (!power) return { power, sceneId: 0, runningModeActive: false, powerOffOption: false };
  return {
    power,
    sceneId: sceneId || 0,
    runningModeActive,
    ...(runningMode && { runningMode }),
    ...(duration && { duration }),
    powerOffOption,
  };
}
