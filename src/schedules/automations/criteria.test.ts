import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import type { AutomationTrigger } from '#/devices/schedules/automation';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { buildCriteria, type CriterionValues, findTimeZone, isComplete, readCriterion } from './criteria';
import { conditionFormat, triggerFormat } from './timeFormats';

/*
 * A trigger starts an automation, and a condition says when the automation may run. Both can depend on a time
 * (`timer`), on sunrise or sunset (`sun`), or on devices.
 */

const [MONDAY, TUESDAY, SATURDAY, SUNDAY] = [1, 2, 6, 7] as const;

const sixOClock = { hour: '6', minute: '0', second: '00' };
const munich = { latitude: 48.1, longitude: 11.5 };
const bogota = { latitude: 4.7, longitude: -74.1 };

it('the form of a new trigger begins with northern Germany and 5 minutes from sunrise or sunset', () => {
  const northernGermany = { latitude: 53, longitude: 10 }; // where most users live
  expect(readCriterion(undefined, triggerFormat)).toMatchObject({ ...northernGermany, delay: 5 });
});

it('a trigger for sunset keeps its position, time and days if it is renamed', () => {
  const sun = {
    ...munich,
    timeZone: 'Europe/Berlin',
    sunSet: { offset: '-90', dayOfWeek: [SUNDAY, SATURDAY] },
  };

  const form = readCriterion({ name: 'Dusk', sun }, triggerFormat);
  const renamed = { ...form, name: 'Evening' };
  const noDevices: [] = [];
  const saved = buildCriteria(renamed, noDevices, sun.timeZone, triggerFormat);

  expect(saved).toEqual([{ name: 'Evening', sun }]);
});

describe('the form of a trigger that another app has saved', () => {
  it('is set to the usual 5 minutes after sunset if the trigger has no minutes', () => {
    const withoutMinutes = { sun: { ...munich, sunSet: { dayOfWeek: [MONDAY] } } };
    expect(openForm(withoutMinutes)).toMatchObject({ delay: 5, shift: 'after' });
  });

  it('has no days if the trigger has none', () => {
    const withoutDays = { timer: sixOClock };
    expect(openForm(withoutDays)).toMatchObject({ type: 'timer', timerDays: [] });
  });

  it.each([
    ['what its devices do', { device: { entityInfo: [] } }],
    ['the state of its devices', { device: { entityInfo: [], service: { state: null } } }],
  ])('opens even if the trigger doesn’t say %s', (_, trigger) => {
    expect(openForm(trigger)).toMatchObject({ type: 'device' });
  });

  function openForm(trigger: object) {
    return readCriterion({ name: '', ...trigger } as AutomationTrigger, triggerFormat);
  }
});

describe('a new condition for a time', () => {
  const newCondition: CriterionValues = { ...readCriterion(undefined, conditionFormat), type: 'timer' };

  it('is complete once it has days, whether it has devices or not', () => {
    expect(isComplete(newCondition, { hasDevices: true })).toBe(false);

    const withDays = { ...newCondition, timerDays: [SATURDAY] };
    expect(isComplete(withDays, { hasDevices: false })).toBe(true);
  });

  it('covers the night, from 21:00 to 6:00', () => {
    const atWeekends = { ...newCondition, timerDays: [SATURDAY, SUNDAY] };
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

/*
 * - A new time is in the home's time zone, which is known from the lamps there. They store the rule of their time zone.
 * - A new position for sunrise or sunset is that of the phone, so it gets the phone's time zone.
 * - A time or position that doesn't change keeps its time zone.
 */
describe('while a user from Berlin is in Bogotá', () => {
  beforeEach(() => {
    vi.stubEnv('TZ', 'America/Bogota');
    const ruleOfBerlin = 'CET-1CEST,M3.5.0,M10.5.0/3';
    const lampAtHome = createColourLamp('lamp', { onboardingComplete: true, timezone: ruleOfBerlin });
    createTestStore([devicesSlice]).dispatch(deviceActions.addDevice(lampAtHome));
  });
  afterEach(() => vi.unstubAllEnvs());

  describe('a trigger with a time', () => {
    const inTimeZone = (timeZone: string) => ({
      name: '',
      timer: { ...sixOClock, dayOfWeek: [MONDAY], timeZone },
    });
    const newDays = { timerDays: [TUESDAY] };
    const newTime = { clocks: [{ hour: 8, minute: 0 }] };

    it('keeps its time zone if only its days change', () => {
      expect(findTimeZoneAfter(newDays, inTimeZone('Asia/Tokyo'))).toBe('Asia/Tokyo');
    });

    it('gets the home’s time zone if its time changes', () => {
      expect(findTimeZoneAfter(newTime, inTimeZone('Asia/Tokyo'))).toBe('Europe/Berlin');
    });

    it('keeps its time zone if clocks there show the same as at home', () => {
      expect(findTimeZoneAfter(newTime, inTimeZone('Europe/Vienna'))).toBe('Europe/Vienna');
    });
  });

  describe('a trigger for sunrise', () => {
    const sunrise = {
      name: '',
      sun: { ...munich, timeZone: 'Asia/Tokyo', sunRise: { offset: '+5', dayOfWeek: [MONDAY] } },
    };

    it('keeps its time zone if it is renamed', () => {
      expect(findTimeZoneAfter({ name: 'Dawn' }, sunrise)).toBe('Asia/Tokyo');
    });

    it('gets the home’s time zone if a time replaces the sunrise', () => {
      expect(findTimeZoneAfter({ type: 'timer' }, sunrise)).toBe('Europe/Berlin');
    });
  });

  describe('a new trigger', () => {
    const sunset: Partial<CriterionValues> = {
      type: 'sun',
      event: 'sunSet',
      shift: 'after',
      sunDays: [MONDAY],
    };

    it.each<[string, { values: Partial<CriterionValues>; timeZone: string }]>([
      ['for a time has the home’s time zone', { values: { type: 'timer' }, timeZone: 'Europe/Berlin' }],
      [
        'for sunset at the default position has the home’s time zone',
        { values: sunset, timeZone: 'Europe/Berlin' },
      ],
      [
        'for sunset in Bogotá has the phone’s time zone',
        { values: { ...sunset, ...bogota }, timeZone: 'America/Bogota' },
      ],
    ])('%s', (_, { values, timeZone }) => {
      expect(findTimeZoneAfter(values)).toBe(timeZone);
    });
  });

  /** Returns the time zone that a trigger gets when the user changes its form like this. */
  function findTimeZoneAfter(change: Partial<CriterionValues>, trigger?: AutomationTrigger) {
    const form = readCriterion(trigger, triggerFormat);
    return findTimeZone(trigger, { ...form, ...change }, triggerFormat);
  }
});
