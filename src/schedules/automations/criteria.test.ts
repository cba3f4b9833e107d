import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import type { AutomationTrigger } from '#/devices/schedules/automation';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { buildCriteria, type CriterionValues, findTimeZone, isComplete, readCriterion } from './criteria';
import { conditionFormat, triggerFormat } from './timeFormats';

const MONDAY = 1;
const TUESDAY = 2;
const SATURDAY = 6;
const SUNDAY = 7;

const sixOClock = { hour: '6', minute: '0', second: '00' };
const munich = { latitude: 48.1, longitude: 11.5 };
const bogota = { latitude: 4.7, longitude: -74.1 };

describe('a new trigger', () => {
  it('is 5 minutes from sunrise or sunset at the default position', () => {
    expect(readCriterion(undefined, triggerFormat)).toMatchObject({ latitude: 53, longitude: 10, delay: 5 });
  });
});

describe('a trigger for sunset', () => {
  it('keeps its position, time and days if it is renamed', () => {
    const sun = {
      ...munich,
      timeZone: 'Europe/Berlin',
      sunSet: { offset: '-90', dayOfWeek: [SUNDAY, SATURDAY] },
    };

    const values = readCriterion({ name: 'Dusk', sun }, triggerFormat);
    const saved = buildCriteria({ ...values, name: 'Evening' }, [], 'Europe/Berlin', triggerFormat);

    expect(saved).toEqual([{ name: 'Evening', sun }]);
  });
});

describe('a trigger that another app has saved', () => {
  it.each([
    [
      'minutes before or after sunset',
      {
        trigger: { sun: { ...munich, sunSet: { dayOfWeek: [MONDAY] } } },
        values: { delay: 5, shift: 'after' },
      },
    ],
    ['days', { trigger: { timer: sixOClock }, values: { delay: 5, timerDays: [] } }],
    ['service', { trigger: { device: { entityInfo: [] } }, values: { delay: 5, type: 'device' } }],
    [
      'state',
      {
        trigger: { device: { entityInfo: [], service: { state: null } } },
        values: { delay: 5, type: 'device' },
      },
    ],
  ])('can be edited even if it has no %s', (_, { trigger, values }) => {
    expect(readCriterion({ name: '', ...trigger } as AutomationTrigger, triggerFormat)).toMatchObject(values);
  });
});

describe('a new condition for a time', () => {
  const newCondition: CriterionValues = { ...readCriterion(undefined, conditionFormat), type: 'timer' };

  it('is complete once it has days, and needs no devices', () => {
    const withDays = { ...newCondition, timerDays: [SATURDAY] };

    expect(isComplete(newCondition, { hasDevices: true })).toBe(false);
    expect(isComplete(withDays, { hasDevices: false })).toBe(true);
  });

  it('covers the night', () => {
    const atWeekends = { ...newCondition, timerDays: [SATURDAY, SUNDAY] };

    expect(buildCriteria(atWeekends, [], 'Europe/Berlin', conditionFormat)).toEqual([
      {
        name: '',
        timer: {
          after: { hour: '21', minute: '0', second: '00' },
          before: sixOClock,
          dayOfWeek: [SATURDAY, SUNDAY],
          timeZone: 'Europe/Berlin',
        },
      },
    ]);
  });
});

describe('on a journey to Bogotá, with a home in Berlin', () => {
  const inVienna: AutomationTrigger = {
    name: '',
    timer: { ...sixOClock, dayOfWeek: [MONDAY], timeZone: 'Europe/Vienna' },
  };
  const atSunrise: AutomationTrigger = {
    name: '',
    sun: { ...munich, timeZone: 'UTC', sunRise: { offset: '+5', dayOfWeek: [MONDAY] } },
  };
  const sunset: Partial<CriterionValues> = {
    type: 'sun',
    event: 'sunSet',
    shift: 'after',
    sunDays: [MONDAY],
  };

  beforeEach(() => {
    vi.stubEnv('TZ', 'America/Bogota');
    const lamp = createColourLamp('lamp', {
      onboardingComplete: true,
      timezone: 'CET-1CEST,M3.5.0,M10.5.0/3',
    });
    createTestStore([devicesSlice]).dispatch(deviceActions.addDevice(lamp));
  });
  afterEach(() => vi.unstubAllEnvs());

  it.each<[string, { trigger?: AutomationTrigger; change: Partial<CriterionValues>; timeZone: string }]>([
    [
      'a time whose days change keeps its time zone',
      { trigger: inVienna, change: { timerDays: [TUESDAY] }, timeZone: 'Europe/Vienna' },
    ],
    [
      'a changed time keeps its time zone if the clocks there show the same as at home',
      { trigger: inVienna, change: { clocks: [{ hour: 8, minute: 0 }] }, timeZone: 'Europe/Vienna' },
    ],
    ['a new time is in the home’s time zone', { change: { type: 'timer' }, timeZone: 'Europe/Berlin' }],
    [
      'a time that replaces a sunrise is in the home’s time zone',
      { trigger: atSunrise, change: { type: 'timer' }, timeZone: 'Europe/Berlin' },
    ],
    [
      'a renamed sunrise keeps its time zone',
      { trigger: atSunrise, change: { name: 'Dawn' }, timeZone: 'UTC' },
    ],
    ['a new sunset at home is in the home’s time zone', { change: sunset, timeZone: 'Europe/Berlin' }],
    [
      'a new sunset in Bogotá is in the phone’s time zone',
      { change: { ...sunset, ...bogota }, timeZone: 'America/Bogota' },
    ],
  ])('%s', (_, { trigger, change, timeZone }) => {
    const values = { ...readCriterion(trigger, triggerFormat), ...change };

    expect(findTimeZone(trigger, values, triggerFormat)).toBe(timeZone);
  });
});
