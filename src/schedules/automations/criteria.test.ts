import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import type { AutomationTrigger } from '#/devices/schedules/automation';
import { createColourLamp } from '#/devices/testing/records';
import { buildCriteria, type CriterionValues, findTimeZone, isComplete, readCriterion } from './criteria';
import { conditionFormat, triggerFormat } from './timeFormats';

/*
 * A trigger starts an automation at a time of day (`timer`), at sunrise or sunset (`sun`), or when devices change
 * (`device`). A condition limits when the automation may run, such as only at night. Users edit both in the same form.
 */

const [MONDAY, TUESDAY, SATURDAY, SUNDAY] = [1, 2, 6, 7] as const;
const munich = { latitude: 48.1, longitude: 11.5, timeZone: 'Europe/Berlin' };

/** Returns the values that the form of a trigger shows first. */
const readTrigger = (trigger?: AutomationTrigger) => readCriterion(trigger, triggerFormat);

it('the form of a new trigger is set to 5 minutes, and to northern Germany, where most users live', () => {
  expect(readTrigger()).toMatchObject({ delay: 5, latitude: 53, longitude: 10 });
});

it.each<[string, { saved: AutomationTrigger; form: Partial<CriterionValues> }]>([
  [
    'is set to 5 minutes after sunset if `offset` is missing',
    {
      saved: { name: '', sun: { ...munich, sunSet: { dayOfWeek: [SUNDAY] } } },
      form: { type: 'sun', delay: 5, shift: 'after' },
    },
  ],
  [
    'has no days if `dayOfWeek` is missing',
    {
      saved: { name: '', timer: { hour: '6', minute: '0', second: '00', timeZone: 'Europe/Berlin' } },
      form: { type: 'timer', timerDays: [] },
    },
  ],
  [
    'opens for devices if their state is missing',
    { saved: { name: '', device: { entityInfo: [] } }, form: { type: 'device' } },
  ],
  [
    'opens for devices if their state is `null`',
    {
      saved: { name: '', device: { entityInfo: [], service: { deviceType: 'light', state: null } } },
      form: { type: 'device' },
    },
  ],
])('the form of a trigger that another app has saved %s', (_, { saved, form }) => {
  expect(readTrigger(saved)).toMatchObject(form);
});

describe('the form of a new condition for a time', () => {
  const form: CriterionValues = { ...readCriterion(undefined, conditionFormat), type: 'timer' };

  it('is incomplete without days, even if the user has also chosen devices', () => {
    expect(isComplete(form, { hasDevices: true })).toBe(false);
  });

  it('is complete with days, even if the user has chosen no devices', () => {
    expect(isComplete({ ...form, timerDays: [SATURDAY] }, { hasDevices: false })).toBe(true);
  });

  it('is set to the night, from 21:00 to 6:00', () => {
    const atWeekends = { ...form, timerDays: [SATURDAY, SUNDAY] };

    expect(buildCriteria(atWeekends, [], 'Europe/Berlin', conditionFormat)).toEqual([
      {
        name: '',
        timer: {
          after: { hour: '21', minute: '0', second: '00' },
          before: { hour: '6', minute: '0', second: '00' },
          dayOfWeek: [SATURDAY, SUNDAY],
          timeZone: 'Europe/Berlin',
        },
      },
    ]);
  });
});

// A time of day belongs to the home. Sunrise and sunset belong to the position of the phone, if the app knows it.
describe('if a user from Berlin edits triggers in Bogotá,', () => {
  beforeEach(() => {
    vi.stubEnv('TZ', 'America/Bogota');
    const lamp = createColourLamp('lamp', { onboardingComplete: true, timeZoneName: 'Europe/Berlin' });
    createTestStore([devicesSlice]).dispatch(deviceActions.addDevice(lamp));
  });
  afterEach(() => vi.unstubAllEnvs());

  const sixInTokyo: AutomationTrigger = {
    name: 'Six',
    timer: { hour: '6', minute: '0', second: '00', dayOfWeek: [MONDAY], timeZone: 'Asia/Tokyo' },
  };
  const sunriseInTokyo: AutomationTrigger = {
    name: 'Sunrise',
    sun: {
      latitude: 35.7,
      longitude: 139.7,
      timeZone: 'Asia/Tokyo',
      sunRise: { offset: '+5', dayOfWeek: [MONDAY] },
    },
  };
  const newTrigger = undefined;

  // `change` is what the user changes in the form.
  it.each<
    [string, { trigger: AutomationTrigger | undefined; change: Partial<CriterionValues>; timeZone: string }]
  >([
    [
      'a trigger keeps its time zone if only its days change',
      { trigger: sixInTokyo, change: { timerDays: [TUESDAY] }, timeZone: 'Asia/Tokyo' },
    ],
    [
      'a trigger gets the home’s time zone if its time changes',
      { trigger: sixInTokyo, change: { clocks: [{ hour: 8, minute: 0 }] }, timeZone: 'Europe/Berlin' },
    ],
    [
      'a time that replaces the sunrise is in the home’s time zone',
      { trigger: sunriseInTokyo, change: { type: 'timer' }, timeZone: 'Europe/Berlin' },
    ],
    [
      'a new trigger for a time is in the home’s time zone',
      { trigger: newTrigger, change: { type: 'timer' }, timeZone: 'Europe/Berlin' },
    ],
    [
      'a new trigger for sunset is in the phone’s time zone',
      {
        trigger: newTrigger,
        change: { type: 'sun', event: 'sunSet', latitude: 4.7, longitude: -74.1 }, // in Bogotá
        timeZone: 'America/Bogota',
      },
    ],
    [
      'a new trigger for sunset is in the home’s time zone if the phone’s position is unknown',
      { trigger: newTrigger, change: { type: 'sun', event: 'sunSet' }, timeZone: 'Europe/Berlin' },
    ],
  ])('%s', (_, { trigger, change, timeZone }) => {
    const form = { ...readTrigger(trigger), ...change };
    expect(findTimeZone(trigger, form, triggerFormat)).toBe(timeZone);
  });
});
