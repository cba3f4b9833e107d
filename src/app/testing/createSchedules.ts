import { expect, vi } from 'vitest';
import { createWakeupRoutine } from '#/control/testing/schedules';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import type { TestApp } from './startTestApp';

interface TimeOfDay {
  hour: number;
  minute: number;
}

const EVERY_DAY = [1, 2, 3, 4, 5, 6, 7];

/**
 * Creates a routine that switches on these lamps every day, as its form does. Resolves once the lamps have stored it.
 * Returns a function that removes it.
 */
export async function createDailyRoutine(app: TestApp, lamps: SimulatedDevice[], time: TimeOfDay) {
  const { store, routineActions, routineCommands } = app;
  const ids = lamps.map(({ deviceId }) => deviceId);
  const routine = createWakeupRoutine(ids, { dayOfWeek: EVERY_DAY, ...time });
  const untilStored = (count: number) =>
    vi.waitFor(() => {
      for (const { slots } of lamps) expect(slots).toHaveLength(count);
    });

  store.dispatch(routineActions.addRoutine(routine));
  routineCommands.addRoutineToAllDevices(routine, []);
  await untilStored(1);

  return async () => {
    store.dispatch(routineActions.deleteRoutine(routine.id));
    routineCommands.deleteRoutineFromAllDevices(routine);
    await untilStored(0);
  };
}

/**
 * Creates an automation that switches on these lamps every day, as its form does. Returns a function that removes it.
 */
export async function createDailyAutomation(app: TestApp, lamps: SimulatedDevice[], time: TimeOfDay) {
  const { buildCriteria, findTimeZone, readCriterion } = await import('#/schedules/automations/criteria');
  const { triggerFormat } = await import('#/schedules/automations/timeFormats');
  const values = {
    ...readCriterion(undefined, triggerFormat),
    type: 'timer' as const,
    timerDays: EVERY_DAY,
    clocks: [time],
  };
  const timeZone = findTimeZone(undefined, values, triggerFormat);
  const switchOn = {
    name: '',
    entityInfo: lamps.map(({ record }) => record),
    service: { deviceType: DeviceTypes.LIGHT, state: { status: 'on' as const } },
  };
  await app.saveAutomation('evening', () => ({
    id: 'evening',
    name: 'Evening',
    isEnabled: true,
    triggers: buildCriteria(values, [], timeZone, triggerFormat),
    actions: [switchOn],
    conditions: [],
  }));
  return () => app.saveAutomation('evening', () => undefined);
}
