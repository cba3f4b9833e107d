import { describe, expect, it } from 'vitest';
import type { AutomationTrigger } from '#/devices/schedules/automation';
import { describeConditionTime, describeTriggerDevices, describeTriggerTime } from '../testing/describeWhen';

// A trigger starts an automation, and a condition says when the automation may run. The app describes both in a text.

const SATURDAY = 6;
const SUNDAY = 7;
const EVERY_DAY = [1, 2, 3, 4, 5, 6, 7];

/** Returns a trigger or condition. Its `offset` says how many minutes before (-) or after (+) sunset it is. */
function atSunset(sunSet: { offset?: string; dayOfWeek: number[] }) {
  return { name: '', sun: { latitude: 48.1, longitude: 11.5, timeZone: 'Europe/Berlin', sunSet } };
}

describe('the text of a trigger', () => {
  it('says how long before sunset the automation starts, and on which days', () => {
    const trigger = atSunset({ offset: '-90', dayOfWeek: [SUNDAY, SATURDAY] });
    expect(describeTriggerTime(trigger)).toEqual({ time: '90 min. Before Sunset', days: 'Weekend' });
  });

  it('has "jeden Tag" in lower case in German, because it isn’t the first word', () => {
    const trigger = atSunset({ offset: '+10', dayOfWeek: EVERY_DAY });
    expect(describeTriggerTime(trigger, 'de')).toEqual({
      time: '10 Min. nach Sonnenuntergang',
      days: 'jeden Tag',
    });
  });

  it('says "5 min.", the default, if another app has saved a trigger without minutes', () => {
    const trigger = atSunset({ dayOfWeek: [SUNDAY] });
    expect(describeTriggerTime(trigger)).toEqual({ time: '5 min. After Sunset', days: 'Su' });
  });

  it('has no days if another app has saved none', () => {
    const atSix = { name: '', timer: { hour: '6', minute: '0', second: '00' } } as AutomationTrigger;
    expect(describeTriggerTime(atSix)).toEqual({ time: '06:00', days: '' });
  });

  it('is empty if another app has saved devices without their state', () => {
    const withoutState = { entityInfo: [], service: { deviceType: 'light', state: null } };
    expect(describeTriggerDevices(withoutState)).toBe('');

    const withoutService = { entityInfo: [] };
    expect(describeTriggerDevices(withoutService)).toBe('');
  });
});

describe('the text of a condition', () => {
  it('has the beginning and the end of the time, and the days', () => {
    const night = {
      after: { hour: '21', minute: '0', second: '00' },
      before: { hour: '6', minute: '0', second: '00' },
      dayOfWeek: [SATURDAY, SUNDAY],
      timeZone: 'Europe/Berlin',
    };
    expect(describeConditionTime({ name: '', timer: night })).toEqual({
      time: '21:00 - 06:00',
      days: 'Weekend',
    });
  });

  it('only says "after sunset", because conditions have no minutes', () => {
    const afterSunset = atSunset({ offset: '+', dayOfWeek: EVERY_DAY });
    expect(describeConditionTime(afterSunset, 'de')).toEqual({
      time: 'Nach Sonnenuntergang',
      days: 'jeden Tag',
    });
  });
});
