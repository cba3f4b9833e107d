import { describe, expect, it } from 'vitest';
import type { AutomationTrigger } from '#/devices/schedules/automation';
import { i18n } from '#/i18n/i18n';
import { type DescriptionData, describeCondition, describeTrigger } from './describeParts';

// The app describes when an automation starts (its triggers) and when it may run (its conditions).

const english: DescriptionData = {
  colors: [],
  temperatures: [],
  effects: [],
  localText: (label) => label.en,
  t: i18n.t,
};
const german: DescriptionData = { ...english, t: i18n.getFixedT('de') };

const SATURDAY = 6;
const SUNDAY = 7;

function atSunset(sunSet: { offset?: string; dayOfWeek: number[] }) {
  return { name: '', sun: { latitude: 48.1, longitude: 11.5, timeZone: 'Europe/Berlin', sunSet } };
}

// These texts start with a space.
describe('the text of a trigger at sunset', () => {
  it('has the minutes and the days', () => {
    const trigger = atSunset({ offset: '-90', dayOfWeek: [SUNDAY, SATURDAY] });
    expect(describeTrigger(trigger, english)).toBe(' 90 min. Before Sunset, Weekend');
  });

  it('says 5 minutes if another app has saved none', () => {
    const trigger = atSunset({ dayOfWeek: [SUNDAY] });
    expect(describeTrigger(trigger, english)).toBe(' 5 min. After Sunset, Su');
  });
});

it('the text of a condition with a time has the beginning, the end and the days', () => {
  const night = {
    after: { hour: '21', minute: '0', second: '00' },
    before: { hour: '6', minute: '0', second: '00' },
    dayOfWeek: [SATURDAY, SUNDAY],
    timeZone: 'Europe/Berlin',
  };
  expect(describeCondition({ name: '', timer: night }, english)).toBe('21:00 - 06:00, Weekend');
});

// Alone, this text is "Jeden Tag".
describe('German texts end with "jeden Tag" in lower case', () => {
  const everyDay = atSunset({ offset: '+10', dayOfWeek: [1, 2, 3, 4, 5, 6, 7] });

  it('for a trigger', () => {
    expect(describeTrigger(everyDay, german)).toBe(' 10 Min. nach Sonnenuntergang, jeden Tag');
  });

  it('for a condition, which has no minutes', () => {
    expect(describeCondition(everyDay, german)).toBe('Nach Sonnenuntergang, jeden Tag');
  });
});

describe('the text of an incomplete trigger from another app', () => {
  it('ends after the time if the days are missing', () => {
    const withoutDays = { timer: { hour: '6', minute: '0', second: '00' } };
    expect(describeIncomplete(withoutDays)).toBe('06:00, ');
  });

  it('is empty if the service of its devices is missing', () => {
    expect(describeIncomplete({ device: { entityInfo: [] } })).toBe('');
  });

  it('is empty if the state of its devices is missing', () => {
    expect(describeIncomplete({ device: { entityInfo: [], service: { state: null } } })).toBe('');
  });

  function describeIncomplete(trigger: object) {
    return describeTrigger({ name: '', ...trigger } as AutomationTrigger, english);
  }
});
