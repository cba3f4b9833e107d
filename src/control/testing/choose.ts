import { navigationRef } from '#/core/navigation/navigation';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';

/*
 * What a user chooses on a screen that the test doesn't draw. The open screen closes, and passes the choice to the
 * screen below it.
 */

const choose =
  <Choice>(handlerName: string) =>
  (choice: Choice): void => {
    const { name, params } = navigationRef.getCurrentRoute() ?? {};
    const handler = (params as Record<string, (choice: Choice) => void> | undefined)?.[handlerName];
    if (!handler) throw new Error(`The open screen is ${name}, which has no ${handlerName}`);
    navigationRef.goBack();
    handler(choice);
  };

/** Chooses devices in the list of devices. */
export const chooseDevices = choose<DeviceRecord[]>('handleSelectDevices');

/** Chooses the scene with this id in the list of scenes for lamps. */
export const chooseScene = choose<number>('handleSelectScene');

/** Chooses the scene with this id in the list of scenes for air purifiers. */
export const chooseScenario = choose<number>('handleSelectScenario');

/** Chooses the white with this id in the list of whites. */
export const chooseWhite = choose<number>('handleSelectColorTemperature');

/** Saves a task in the editor for tasks. */
export const saveTask = choose<ScheduleTask>('handleSubmitTask');
