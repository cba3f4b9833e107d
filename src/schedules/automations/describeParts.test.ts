import { describe, expect, it } from 'vitest';
import type { AutomationTrigger, DeviceServiceState } from '#/devices/schedules/automation';
import { i18n } from '#/i18n/i18n';
import { type DescriptionData, describeAction, describeCondition, describeTrigger } from './describeParts';

/** Numbers of the vacuum's protocol. */
const SPIRAL_MODE = 6;
const RETURN_TO_DOCK = 9;
const MAX_SUCTION = 4;

const MONDAY = 1;
const SATURDAY = 6;
const SUNDAY = 7;
const EVERY_DAY = [1, 2, 3, 4, 5, 6, 7];

const SUNSET_SCENE = { id: 7, label: 'Sunset', colors: [], commands: '' };
const english: DescriptionData = {
  colors: [{ id: 1, color: '#FF0000', label: { en: 'Red', de: 'Rot' } }],
  temperatures: [{ id: 2, kelvin: 2700, label: { en: 'Warm', de: 'Warm' } }],
  effects: [SUNSET_SCENE],
  localText: (label) => label.en,
  t: i18n.t,
};
const german: DescriptionData = { ...english, t: i18n.getFixedT('de') };

const munich = { latitude: 48.1, longitude: 11.5, timeZone: 'Europe/Berlin' };

describe('an action', () => {
  it.each<{ state: DeviceServiceState; text: string }>([
    { state: { status: 'on', color: { red: 255, green: 0, blue: 0 } }, text: 'Power on, Red' },
    { state: { status: 'off', fade: { out: 200 } }, text: 'Power off' },
    { state: { status: 'on', run_mode: 1 }, text: 'Power on' },
    {
      state: { cleaning: 'on', working_mode: SPIRAL_MODE, suction_power: MAX_SUCTION },
      text: 'Start VC, SPIRAL, Suction power : MAX',
    },
    { state: { working_mode: RETURN_TO_DOCK }, text: 'Dock' },
  ])('is described as $text', ({ state, text }) => {
    expect(describeAction({ name: '', ...devicesWith(state) }, english)).toBe(text);
  });
});

describe('a trigger', () => {
  it.each<{ state: DeviceServiceState; text: string }>([
    {
      state: { status: 'on', brightness: { percentage: 40 }, temperature: 2700 },
      text: 'Power on, Warm, Brightness: 40%',
    },
    { state: { status: 'on', run_mode: 0, p_level: 3 }, text: 'Power on' },
    { state: { working_mode: RETURN_TO_DOCK, cleaning: 'on' }, text: 'Dock' },
  ])('for devices is described as $text', ({ state, text }) => {
    expect(describeTrigger({ name: '', device: devicesWith(state) }, english)).toBe(text);
  });

  it('for the sun is described with its minutes and days', () => {
    const sunSet = { offset: '-90', dayOfWeek: [SUNDAY, SATURDAY] };

    expect(describeTrigger({ name: '', sun: { ...munich, sunSet } }, english)).toBe(
      ' 90 min. Before Sunset, Weekend',
    );
  });

  it.each([
    [
      'minutes before or after sunset',
      { trigger: { sun: { ...munich, sunSet: { dayOfWeek: [MONDAY] } } }, text: ' 5 min. After Sunset, Mo' },
    ],
    ['days', { trigger: { timer: { hour: '6', minute: '0', second: '00' } }, text: '06:00, ' }],
    ['service', { trigger: { device: { entityInfo: [] } }, text: '' }],
    ['state', { trigger: { device: { entityInfo: [], service: { state: null } } }, text: '' }],
  ])('can be described even if another app has saved no %s', (_, { trigger, text }) => {
    expect(describeTrigger({ name: '', ...trigger } as AutomationTrigger, english)).toBe(text);
  });
});

describe('a condition', () => {
  it.each<{ state: DeviceServiceState; text: string }>([
    { state: { status: 'on', sceneId: SUNSET_SCENE.id }, text: 'Power on, Sunset' },
    { state: { cleaning: 'off' }, text: 'Stop VC' },
  ])('for devices is described as $text', ({ state, text }) => {
    expect(describeCondition({ name: '', device: devicesWith(state) }, english)).toBe(text);
  });

  it('for a part of the day is described with its times and days', () => {
    const night = {
      after: { hour: '21', minute: '0', second: '00' },
      before: { hour: '6', minute: '0', second: '00' },
      dayOfWeek: [SATURDAY, SUNDAY],
      timeZone: 'Europe/Berlin',
    };

    expect(describeCondition({ name: '', timer: night }, english)).toBe('21:00 - 06:00, Weekend');
  });
});

it('writes German days with a lower-case letter in the middle of a sentence', () => {
  const dusk = { name: '', sun: { ...munich, sunSet: { offset: '+10', dayOfWeek: EVERY_DAY } } };

  expect(describeTrigger(dusk, german)).toBe(' 10 Min. nach Sonnenuntergang, jeden Tag');
  expect(describeCondition(dusk, german)).toBe('Nach Sonnenuntergang, jeden Tag');
});

function devicesWith(state: DeviceServiceState) {
  return { entityInfo: [], service: { deviceType: 'light', state } };
}
