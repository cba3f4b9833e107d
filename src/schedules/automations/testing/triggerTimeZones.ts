import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import type { AutomationTrigger } from '#/devices/schedules/automation';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { type CriterionValues, findTimeZone, readCriterion } from '../criteria';
import { triggerFormat } from '../timeFormats';

/** Adds a lamp to the app. Lamps store the time zone of their home, and the app finds it out from them. */
export function setUpLampInBerlin() {
  const ruleOfBerlin = 'CET-1CEST,M3.5.0,M10.5.0/3';
  const lamp = createColourLamp('lamp', { onboardingComplete: true, timezone: ruleOfBerlin });
  createTestStore([devicesSlice]).dispatch(deviceActions.addDevice(lamp));
}

/** Returns the time zone that is saved with a trigger after the user has changed these values in its form. */
export function findTimeZoneAfterChange(
  trigger: AutomationTrigger | undefined,
  change: Partial<CriterionValues>,
) {
  return findTimeZone(trigger, { ...readCriterion(trigger, triggerFormat), ...change }, triggerFormat);
}
