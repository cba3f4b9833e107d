import { composeSelectionName } from '#/devices/composeSelectionName';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import type { Room } from '#/devices/roomsSlice';
import type {
  AirPuvraTask,
  LampTask,
  ScheduleTask,
  VacuumCleanerTask,
} from '#/devices/schedules/scheduleTask';

export interface LampChoice {
  power: boolean;
  brightness?: number;
  sceneId?: number;
}

export interface VacuumChoice {
  vacuumCleanerStart: boolean;
  vacuumCleanerDockStatus: boolean;
  vacuumCleanerMode?: number;
  vacuumCleanerSuctionPower?: number;
}

export interface AirPuvraChoice {
  power: boolean;
  sceneId?: number;
  runningModeActive: boolean;
  runningMode?: number;
  /** Minutes. */
  duration?: number;
  powerOffOption: boolean;
}

export interface EntityChoice {
  selectedDevices: readonly DeviceRecord[];
  selectedRooms: readonly Room[];
  selectedDeviceGroups: readonly DeviceGroup[];
}

export interface TaskChoices {
  lamp: LampChoice;
  vacuum: VacuumChoice;
  airPuvra: AirPuvraChoice;
  entities: EntityChoice;
}

/** The task to store for what the user chose in an editor; the first device decides what it is about. */
export function buildScheduleTask({ lamp, vacuum, airPuvra, entities }: TaskChoices): ScheduleTask {
  const { selectedDevices, selectedRooms, selectedDeviceGroups } = entities;
  const type = getDeviceTypeId(selectedDevices[0]?.productId);
  return {
    name: composeSelectionName(selectedDevices, selectedRooms, selectedDeviceGroups),
    devices: selectedDevices.map(({ localDeviceId }) => localDeviceId).filter(Boolean),
    rooms: selectedRooms.map(({ id }) => id),
    groups: selectedDeviceGroups.map(({ id }) => id),
    ...(type === DeviceTypes.LIGHT && { lampTask: buildLampTask(lamp) }),
    ...(type === DeviceTypes.ZR2 && { vacuumCleanerTask: buildVacuumTask(vacuum) }),
    ...(type === DeviceTypes.PQ3 && { airPuvraTask: buildAirPuvraTask(airPuvra) }),
  };
}

const buildLampTask = ({ power, brightness, sceneId }: LampChoice): LampTask => ({
  power,
  brightness: (power && brightness) || 0,
  sceneId: (power && sceneId) || 0,
});

function buildVacuumTask(choice: VacuumChoice): VacuumCleanerTask {
  const { vacuumCleanerStart: start, vacuumCleanerMode: mode, vacuumCleanerSuctionPower: power } = choice;
  if (choice.vacuumCleanerDockStatus) return { dock: true };
  return { start, ...(start && mode && { mode }), ...(start && power && { suctionPower: power }) };
}

function buildAirPuvraTask(choice: AirPuvraChoice): AirPuvraTask {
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
