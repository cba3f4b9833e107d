import { describe, expect, it } from 'vitest';
import type { AutomationTrigger, DeviceServiceState } from '#/devices/schedules/automation';
import { i18n } from '#/i18n/i18n';
import { MAX_SUCTION, RETURN_TO_DOCK, SPIRAL_MODE } from '../testing/vacuumModes';
import { type DescriptionData, describeAction, describeCondition, describeTrigger } from './describeParts';

/*
 * A trigger starts an automation, a condition says when the automation may run, and an action says what devices do. The
 * app describes each of them in a text.
 */

const describeIn = (language: 'en' | 'de'): DescriptionData => ({
  colors: [{ id: 1, color: '#FF0000', label: { en: 'Red', de: 'Rot' } }],
  temperatures: [{ id: 2, kelvin: 2700, label: { en: 'Warm', de: 'Warm' } }],
  effects: [{ id: 7, label: 'Sunset', colors: [], commands: '' }],
  localText: (label) => label[language],
  t: i18n.getFixedT(language),
});
const english = describeIn('en');
const german = describeIn('de');

// There are texts for the modes of vacuums, but not for those of air purifiers.
describe('the text of an action describes', () => {
  it.each<[string, { state: DeviceServiceState; text: string }]>([
    [
      'the colour of a lamp',
      { state: { status: 'on', color: { red: 255, green: 0, blue: 0 } }, text: 'Power on, Red' },
    ],
    [
      'the white and the brightness of a lamp',
      {
        state: { status: 'on', temperature: 2700, brightness: { percentage: 40 } },
        text: 'Power on, Warm, Brightness: 40%',
      },
    ],
    ['the scene of a lamp', { state: { status: 'on', sceneId: 7 }, text: 'Power on, Sunset' }],
    ['a lamp without its fade', { state: { status: 'off', fade: { out: 200 } }, text: 'Power off' }],
    [
      'a purifier without its mode and fan level',
      { state: { status: 'on', run_mode: 1, p_level: 3 }, text: 'Power on' },
    ],
    [
      'the mode and the suction power of a vacuum',
      {
        state: { cleaning: 'on', working_mode: SPIRAL_MODE, suction_power: MAX_SUCTION },
        text: 'Start VC, SPIRAL, Suction power : MAX',
      },
    ],
    ['a vacuum that has stopped', { state: { cleaning: 'off' }, text: 'Stop VC' }],
    ['a vacuum that returns to its dock', { state: { working_mode: RETURN_TO_DOCK }, text: 'Dock' }],
  ])('%s', (_, { state, text }) => {
    const action = { name: '', entityInfo: [], service: { deviceType: '', state } };
    expect(describeAction(action, english)).toBe(text);
  });
});

it('triggers and conditions have the same texts for devices as actions', () => {
  const state = { cleaning: 'on', working_mode: SPIRAL_MODE } as const;
  const device = { entityInfo: [], service: { deviceType: '', state } };
  expect(describeTrigger({ name: '', device }, english)).toBe('Start VC, SPIRAL');
  expect(describeCondition({ name: '', device }, english)).toBe('Start VC, SPIRAL');
});

const [SATURDAY, SUNDAY] = [6, 7] as const;
const EVERY_DAY = [1, 2, 3, 4, 5, 6, 7];
const munich = { latitude: 48.1, longitude: 11.5, timeZone: 'Europe/Berlin' };

/** Returns a trigger or condition. Its `offset` says how many minutes before (-) or after (+) sunset it is. */
function atSunset(sunSet: { offset: string; dayOfWeek: number[] }) {
  return { name: '', sun: { ...munich, sunSet } };
}

// The texts of triggers for sunrise and sunset begin with a space.
describe('the text of a trigger', () => {
  it('says how long before sunset the automation starts, and on which days', () => {
    const trigger = atSunset({ offset: '-90', dayOfWeek: [SUNDAY, SATURDAY] });
    expect(describeTrigger(trigger, english)).toBe(' 90 min. Before Sunset, Weekend');
  });

  it('has "jeden Tag" in lower case in German, because it isn’t the first word', () => {
    const trigger = atSunset({ offset: '+10', dayOfWeek: EVERY_DAY });
    expect(describeTrigger(trigger, german)).toBe(' 10 Min. nach Sonnenuntergang, jeden Tag');
  });

  it('is "Dock", without "Start VC", for a vacuum that returns to its dock', () => {
    const savedState = { working_mode: RETURN_TO_DOCK, cleaning: 'on' } as const; // only triggers contain both
    const device = { entityInfo: [], service: { deviceType: '', state: savedState } };
    expect(describeTrigger({ name: '', device }, english)).toBe('Dock');
  });
});

it.each<[string, { trigger: AutomationTrigger; text: string }]>([
  [
    'says "5 min.", the default, if `offset` is missing',
    {
      trigger: { name: '', sun: { ...munich, sunSet: { dayOfWeek: [SUNDAY] } } },
      text: ' 5 min. After Sunset, Su',
    },
  ],
  [
    'has no days if `dayOfWeek` is missing',
    {
      trigger: { name: '', timer: { hour: '6', minute: '0', second: '00', timeZone: 'Europe/Berlin' } },
      text: '06:00, ', // the comma stays
    },
  ],
  ['is empty if `service` is missing', { trigger: { name: '', device: { entityInfo: [] } }, text: '' }],
  [
    'is empty if `state` is `null`',
    {
      trigger: { name: '', device: { entityInfo: [], service: { deviceType: 'light', state: null } } },
      text: '',
    },
  ],
])('the text of a trigger that another app has saved %s', (_, { trigger, text }) => {
  expect(describeTrigger(trigger, english)).toBe(text);
});

describe('the text of a condition', () => {
  it('has the beginning and the end of the time, and the days', () => {
    const night = {
      after: { hour: '21', minute: '0', second: '00' },
      before: { hour: '6', minute: '0', second: '00' },
      dayOfWeek: [SATURDAY, SUNDAY],
      timeZone: 'Europe/Berlin',
    };
    expect(describeCondition({ name: '', timer: night }, english)).toBe('21:00 - 06:00, Weekend');
  });

  it('only says "after sunset", because conditions have no minutes', () => {
    const afterSunset = atSunset({ offset: '+', dayOfWeek: EVERY_DAY });
    expect(describeCondition(afterSunset, german)).toBe('Nach Sonnenuntergang, jeden Tag');
  });
});
