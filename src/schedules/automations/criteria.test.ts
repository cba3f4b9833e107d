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

describe('the form of a new trigger', () => {
  const noTrigger = undefined;

  it('is set to northern Germany, where most users live', () => {
    expect(readForm(noTrigger)).toMatchObject({ latitude: 53, longitude: 10 });
  });

  it('is set to 5 minutes before or after sunrise or sunset', () => {
    expect(readForm(noTrigger)).toMatchObject({ delay: 5 });
  });
});

it('a trigger for sunset keeps its position, time and days if it is renamed', () => {
  const sun = {
    ...munich,
    timeZone: 'Europe/Berlin',
    sunSet: { offset: '-90', dayOfWeek: [SUNDAY, SATURDAY] },
  };

  const form = readForm({ name: 'Dusk', sun });
  const saved = saveTrigger({ ...form, name: 'Evening' }, { timeZone: 'Europe/Berlin' });

  expect(saved).toEqual([{ name: 'Evening', sun }]);
});

describe('the form of a trigger that another app has saved', () => {
  it('is set to 5 minutes after sunset if the trigger has no `offset`', () => {
    const withoutOffset = { name: '', sun: { ...munich, sunSet: { dayOfWeek: [MONDAY] } } };
    expect(readForm(withoutOffset)).toMatchObject({ delay: 5, shift: 'after' });
  });

  it('has no days if the trigger has none', () => {
    const withoutDays = { name: '', timer: sixOClock };
    expect(readForm(withoutDays)).toMatchObject({ type: 'timer', timerDays: [] });
  });

  it.each([
    ['`service`', { device: { entityInfo: [] } }],
    ['`state`', { device: { entityInfo: [], service: { state: null } } }],
  ])('opens even without the %s of its devices', (_, trigger) => {
    expect(readForm({ name: '', ...trigger })).toMatchObject({ type: 'device' });
  });
});

describe('a new condition for a time', () => {
  const emptyForm = readCriterion(undefined, conditionFormat);
  const newCondition: CriterionValues = { ...emptyForm, type: 'timer' };

  it('is incomplete without days, even if it has devices', () => {
    expect(isComplete(newCondition, { hasDevices: true })).toBe(false);
  });

  it('is complete with days, even if it has no devices', () => {
    const withDays = { ...newCondition, timerDays: [SATURDAY] };
    expect(isComplete(withDays, { hasDevices: false })).toBe(true);
  });

  it('covers the night, from 21:00 to 6:00', () => {
    const atWeekends = { ...newCondition, timerDays: [SATURDAY, SUNDAY] };
    const noDevices: [] = [];
    expect(buildCriteria(atWeekends, noDevices, 'Europe/Berlin', conditionFormat)).toEqual([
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

describe('while a user from Berlin is in Bogotá', () => {
  const HOME = 'Europe/Berlin';
  const PHONE = 'America/Bogota';
  /** The time zone in which a trigger was saved before. It is neither that of the home nor that of the phone. */
  const SAVED = 'Asia/Tokyo';

  beforeEach(() => {
    vi.stubEnv('TZ', PHONE);
    // The app finds out the home's time zone from the lamps there, which store its rule.
    const ruleOfBerlin = 'CET-1CEST,M3.5.0,M10.5.0/3';
    const lampAtHome = createColourLamp('lamp', { onboardingComplete: true, timezone: ruleOfBerlin });
    createTestStore([devicesSlice]).dispatch(deviceActions.addDevice(lampAtHome));
  });
  afterEach(() => vi.unstubAllEnvs());

  describe('a trigger with a time', () => {
    const savedIn = (timeZone: string) => ({
      name: '',
      timer: { ...sixOClock, dayOfWeek: [MONDAY], timeZone },
    });
    const newDays = { timerDays: [TUESDAY] };
    const newTime = { clocks: [{ hour: 8, minute: 0 }] };

    it('keeps its time zone if only its days change', () => {
      expect(timeZoneAfterEdit(savedIn(SAVED), newDays)).toBe(SAVED);
    });

    it('gets the home’s time zone if its time changes', () => {
      expect(timeZoneAfterEdit(savedIn(SAVED), newTime)).toBe(HOME);
    });

    it('keeps the time zone of Vienna, because clocks there show the same as at home', () => {
      expect(timeZoneAfterEdit(savedIn('Europe/Vienna'), newTime)).toBe('Europe/Vienna');
    });
  });

  describe('a trigger for sunrise', () => {
    const sunrise = {
      name: '',
      sun: { ...munich, timeZone: SAVED, sunRise: { offset: '+5', dayOfWeek: [MONDAY] } },
    };

    it('keeps its time zone if it is renamed', () => {
      expect(timeZoneAfterEdit(sunrise, { name: 'Dawn' })).toBe(SAVED);
    });

    it('gets the home’s time zone if a time replaces the sunrise', () => {
      expect(timeZoneAfterEdit(sunrise, { type: 'timer' })).toBe(HOME);
    });
  });

  describe('a new trigger', () => {
    const noTrigger = undefined;
    const sunset: Partial<CriterionValues> = {
      type: 'sun',
      event: 'sunSet',
      shift: 'after',
      sunDays: [MONDAY],
    };

    it('for a time has the home’s time zone', () => {
      expect(timeZoneAfterEdit(noTrigger, { type: 'timer' })).toBe(HOME);
    });

    it('for sunset where the phone is has the phone’s time zone', () => {
      expect(timeZoneAfterEdit(noTrigger, { ...sunset, ...bogota })).toBe(PHONE);
    });

    it('for sunset has the home’s time zone if the phone’s position is unknown', () => {
      expect(timeZoneAfterEdit(noTrigger, sunset)).toBe(HOME);
    });
  });

  /** Returns the time zone that is saved with a trigger after the user has changed these values in its form. */
  function timeZoneAfterEdit(trigger: AutomationTrigger | undefined, change: Partial<CriterionValues>) {
    return findTimeZone(trigger, { ...readForm(trigger), ...change }, triggerFormat);
  }
});

/** Returns the values in the form of a trigger. */
function readForm(trigger: object | undefined) {
  return readCriterion(trigger as AutomationTrigger | undefined, triggerFormat);
}

/** Returns what is stored for a form without devices. */
function saveTrigger(form: CriterionValues, { timeZone }: { timeZone: string }) {
  return buildCriteria(form, [], timeZone, triggerFormat);
}
