import { describe, expect, it } from 'vitest';
import type { AutomationTrigger, DeviceServiceState } from '#/devices/schedules/automation';
import { i18n } from '#/i18n/i18n';
import { type DescriptionData, describeAction, describeCondition, describeTrigger } from './describeParts';

/* The app lists the actions, triggers and conditions of an automation, each with a short text. */

const [SATURDAY, SUNDAY] = [6, 7] as const;

// Numbers of the vacuum's protocol.
const SPIRAL_MODE = 6;
const RETURN_TO_DOCK = 9;
const MAX_SUCTION = 4;

const sunsetScene = { id: 7, label: 'Sunset', colors: [], commands: '' };
const english: DescriptionData = {
  colors: [{ id: 1, color: '#FF0000', label: { en: 'Red', de: 'Rot' } }],
  temperatures: [{ id: 2, kelvin: 2700, label: { en: 'Warm', de: 'Warm' } }],
  effects: [sunsetScene],
  localText: (label) => label.en,
  t: i18n.t,
};

const munich = { latitude: 48.1, longitude: 11.5, timeZone: 'Europe/Berlin' };

describe('the text of an action', () => {
  it.each<[string, { state: DeviceServiceState; text: string }]>([
    [
      'names the colour',
      { state: { status: 'on', color: { red: 255, green: 0, blue: 0 } }, text: 'Power on, Red' },
    ],
    ['leaves out the fade', { state: { status: 'off', fade: { out: 200 } }, text: 'Power off' }],
    ['leaves out a purifier’s mode', { state: { status: 'on', run_mode: 1 }, text: 'Power on' }],
    [
      'names a vacuum’s mode and suction power',
      {
        state: { cleaning: 'on', working_mode: SPIRAL_MODE, suction_power: MAX_SUCTION },
        text: 'Start VC, SPIRAL, Suction power : MAX',
      },
    ],
    ['is "Dock" for a vacuum that returns to it', { state: { working_mode: RETURN_TO_DOCK }, text: 'Dock' }],
  ])('%s', (_, { state, text }) => {
    const action = { name: '', ...devicesWith(state) };
    expect(describeAction(action, english)).toBe(text);
  });
});

describe('the text of a trigger', () => {
  it.each<[string, { state: DeviceServiceState; text: string }]>([
    [
      'names the white and the brightness',
      {
        state: { status: 'on', brightness: { percentage: 40 }, temperature: 2700 },
        text: 'Power on, Warm, Brightness: 40%',
      },
    ],
    [
      'leaves out the level of a purifier’s fan',
      { state: { status: 'on', run_mode: 0, p_level: 3 }, text: 'Power on' },
    ],
    // Triggers for a return to the dock also contain `cleaning: 'on'`, which must not appear as "Start VC".
    [
      'is only "Dock" for a vacuum that returns to it',
      { state: { working_mode: RETURN_TO_DOCK, cleaning: 'on' }, text: 'Dock' },
    ],
  ])('%s', (_, { state, text }) => {
    const trigger = { name: '', device: devicesWith(state) };
    expect(describeTrigger(trigger, english)).toBe(text);
  });
});

describe('the text of a trigger at sunset, which starts with a space on purpose,', () => {
  it('has the minutes before sunset, and the days', () => {
    const sunSet = { offset: '-90', dayOfWeek: [SUNDAY, SATURDAY] };
    expect(describeSunset(sunSet)).toBe(' 90 min. Before Sunset, Weekend');
  });

  it('says 5 minutes after sunset, as in new triggers, if another app has saved no offset', () => {
    expect(describeSunset({ dayOfWeek: [SUNDAY] })).toBe(' 5 min. After Sunset, Su');
  });

  function describeSunset(sunSet: { offset?: string; dayOfWeek: number[] }) {
    return describeTrigger({ name: '', sun: { ...munich, sunSet } }, english);
  }
});

describe('the text of an incomplete trigger, which another app has saved,', () => {
  it('ends with the comma after the time if the days are missing', () => {
    const withoutDays = { timer: { hour: '6', minute: '0', second: '00' } };
    expect(describeIncomplete(withoutDays)).toBe('06:00, ');
  });

  it.each([
    ['service', { device: { entityInfo: [] } }],
    ['state', { device: { entityInfo: [], service: { state: null } } }],
  ])('is empty if the %s of its devices is missing', (_, trigger) => {
    expect(describeIncomplete(trigger)).toBe('');
  });

  function describeIncomplete(trigger: object) {
    return describeTrigger({ name: '', ...trigger } as AutomationTrigger, english);
  }
});

describe('the text of a condition', () => {
  it.each<[string, { state: DeviceServiceState; text: string }]>([
    ['names the scene', { state: { status: 'on', sceneId: sunsetScene.id }, text: 'Power on, Sunset' }],
    ['says that a vacuum has stopped', { state: { cleaning: 'off' }, text: 'Stop VC' }],
  ])('%s', (_, { state, text }) => {
    const condition = { name: '', device: devicesWith(state) };
    expect(describeCondition(condition, english)).toBe(text);
  });

  it('has the beginning and the end of a time, and the days', () => {
    const night = {
      after: { hour: '21', minute: '0', second: '00' },
      before: { hour: '6', minute: '0', second: '00' },
      dayOfWeek: [SATURDAY, SUNDAY],
      timeZone: 'Europe/Berlin',
    };
    expect(describeCondition({ name: '', timer: night }, english)).toBe('21:00 - 06:00, Weekend');
  });
});

// "Jeden Tag" has a capital letter only at the beginning of a text.
describe('the German text about a sunset on every day ends with "jeden Tag"', () => {
  const german: DescriptionData = { ...english, t: i18n.getFixedT('de') };
  const everyDay = [1, 2, 3, 4, 5, 6, 7];
  const dusk = { name: '', sun: { ...munich, sunSet: { offset: '+10', dayOfWeek: everyDay } } };

  it('for a trigger', () => {
    expect(describeTrigger(dusk, german)).toBe(' 10 Min. nach Sonnenuntergang, jeden Tag');
  });

  it('for a condition, which has no minutes', () => {
    expect(describeCondition(dusk, german)).toBe('Nach Sonnenuntergang, jeden Tag');
  });
});

/** Returns devices in a certain state. Their type doesn't matter for the texts. */
function devicesWith(state: DeviceServiceState) {
  return { entityInfo: [], service: { deviceType: '', state } };
}
