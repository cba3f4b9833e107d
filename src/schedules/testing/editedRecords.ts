import { ProductIds } from '#/core/productIds';
import type { AutomationDevices, DeviceServiceState } from '#/devices/schedules/automation';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import type { TaskEditParams } from '../taskEditor/taskEdit';

/** Returns the parameters with which an editor opens for a task of a routine or timer. */
export const taskWith = (fields: Partial<ScheduleTask>): TaskEditParams => ({
  task: { name: '', devices: [], rooms: [], groups: [], ...fields },
});

/** Returns the parameters with which an editor opens for a trigger, condition or action. */
export function automationWith(state: DeviceServiceState, deviceIds: string[] = []): TaskEditParams {
  const devices: AutomationDevices = {
    entityInfo: deviceIds.map((localDeviceId) => ({ localDeviceId, productId: ProductIds.E27 })),
    service: { state, deviceType: '' },
  };
  return { action: devices, trigger: { device: devices }, condition: { device: devices } };
}
