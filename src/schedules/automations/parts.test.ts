import { expect, test, vi } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import type { AutomationTrigger, DeviceServiceState } from '#/devices/schedules/automation';
import { i18n } from '#/i18n/i18n';
import { generateAirPuvraInitialState } from '../taskEditor/airPuvraTaskState';
import { generateLampInitialState } from '../taskEditor/lampTaskState';
import { TaskEditLocation } from '../taskEditor/taskEdit';
import { generateVacuumInitialState } from '../taskEditor/vacuumTaskState';
import { type AutomationStates, buildAutomationDevices } from './buildAutomationDevices';
import { buildCriteria, type CriterionValues, findTimeZone, isComplete, readCriterion } from './criteria';
import { describeAction, describeCondition, describeTrigger } from './describeParts';
import { conditionFormat, triggerFormat } from './timeFormats';

const red = { id: 1, color: '#FF0000', label: { en: 'Red', de: 'Rot' } };
const warm = { id: 2, kelvin: 2700, label: { en: 'Warm', de: 'Warm' } };
const presets = { colors: [red], temperatures: [warm] };
const words = {
  ...presets,
  effects: [{ id: 7, label: 'Sunset', colors: [], commands: '' }] as never,
  localText: (texts: { en: string }) => texts.en,
  t: i18n.t,
};

const { AUTOMATION_EDIT_ACTION, AUTOMATION_EDIT_TRIGGER, AUTOMATION_EDIT_CONDITION } = TaskEditLocation;
type Location = (typeof TaskEditLocation)[
  | 'AUTOMATION_EDIT_ACTION'
  | 'AUTOMATION_EDIT_TRIGGER'
  | 'AUTOMATION_EDIT_CONDITION'];
const devices = {
  light: { localDeviceId: 'lamp', productId: ProductIds.E27_RGB },
  vacuumrobot: { localDeviceId: 'vacuum', productId: ProductIds.ZR2 },
  airpurifier: { localDeviceId: 'purifier', productId: ProductIds.AIR_PUVRA },
};
type DeviceType = keyof typeof devices;

/** Returns what an editor saves if it is opened with a state, and nothing is changed. */
function reopen(location: Location, deviceType: DeviceType, state: DeviceServiceState) {
  const record = { entityInfo: [], service: { deviceType, state } };
  const params = { action: record, trigger: { device: record }, condition: { device: record } };
  const states: AutomationStates = {
    lampState: generateLampInitialState(location, params, [red], [warm]),
    vacuumCleanerState: generateVacuumInitialState(location, params),
    airPuvraState: generateAirPuvraInitialState(location, params),
    entityState: {
      selectedDevices: [devices[deviceType]] as never,
      selectedRooms: [],
      selectedDeviceGroups: [],
    },
  };
  return buildAutomationDevices(location, states, presets)[0]?.service?.state;
}

const scarlet = { red: 255, green: 0, blue: 0 };
// biome-ignore format: one case per row
test.each<[Location, DeviceType, DeviceServiceState, string]>([
  [AUTOMATION_EDIT_ACTION, 'light', { status: 'on', fade: { in: 500 }, color: scarlet, option: { offset: '3', status: 'on' } }, 'Power on, Red'],
  [AUTOMATION_EDIT_ACTION, 'light', { status: 'off', fade: { out: 200 } }, 'Power off'],
  [AUTOMATION_EDIT_TRIGGER, 'light', { status: 'on', brightness: { percentage: 40 }, temperature: 2700 }, 'Power on, Warm, Brightness: 40%'],
  [AUTOMATION_EDIT_CONDITION, 'light', { status: 'on', sceneId: 7 }, 'Power on, Sunset'],
  [AUTOMATION_EDIT_ACTION, 'vacuumrobot', { cleaning: 'on', working_mode: 6, suction_power: 4 }, 'Start VC, SPIRAL, Suction power : MAX'],
  [AUTOMATION_EDIT_ACTION, 'vacuumrobot', { working_mode: 9 }, 'Dock'],
  [AUTOMATION_EDIT_TRIGGER, 'vacuumrobot', { working_mode: 9, cleaning: 'on' }, 'Dock'],
  [AUTOMATION_EDIT_CONDITION, 'vacuumrobot', { cleaning: 'off' }, 'Stop VC'],
  [AUTOMATION_EDIT_TRIGGER, 'airpurifier', { status: 'on', run_mode: 0, p_level: 3 }, 'Power on'],
  [AUTOMATION_EDIT_ACTION, 'airpurifier', { status: 'on', run_mode: 1 }, 'Power on'],
])('%s: a %s is saved as it was opened, and described correctly', (location, deviceType, state, text) => {
  expect(reopen(location, deviceType, state)).toEqual(state);
  const record = { name: '', entityInfo: [], service: { deviceType, state } };
  const described = {
    [AUTOMATION_EDIT_ACTION]: () => describeAction(record, words),
    [AUTOMATION_EDIT_TRIGGER]: () => describeTrigger({ name: '', device: record }, words),
    [AUTOMATION_EDIT_CONDITION]: () => describeCondition({ name: '', device: record }, words),
  };
  expect(described[location]()).toBe(text);
});

const dawn = { latitude: 1, longitude: 2, timeZone: 'UTC', sunRise: { offset: '+5', dayOfWeek: [1] } };
const atSeven = {
  name: '',
  timer: { hour: '7', minute: '0', second: '00', dayOfWeek: [1], timeZone: 'Europe/Vienna' },
};
const inBogota = { latitude: 4.7, longitude: -74.1 };
const sunset = { type: 'sun', event: 'sunSet', shift: 'after', sunDays: [1] };
test.each([
  ['whose days were changed', atSeven, { timerDays: [2] }, 'Europe/Vienna'],
  ['whose time was changed', atSeven, { clocks: [{ hour: 8, minute: 0 }] }, 'Europe/Vienna'],
  ['that is new', undefined, { type: 'timer' }, 'Europe/Berlin'],
  ['that was for sunrise', { name: '', sun: dawn }, { type: 'timer' }, 'Europe/Berlin'],
  ['for sunrise whose name was changed', { name: '', sun: dawn }, { name: 'Dawn' }, 'UTC'],
  ['for sunset at home', undefined, sunset, 'Europe/Berlin'],
  ['for sunset in Bogotá', undefined, { ...sunset, ...inBogota }, 'America/Bogota'],
] as [string, AutomationTrigger | undefined, Partial<CriterionValues>, string][])(
  'a trigger %s on a journey to Bogotá has the time zone %s',
  (_what, moment, change, zone) => {
    vi.stubEnv('TZ', 'America/Bogota');
    const lamp = { localDeviceId: 'lamp', productId: '', onboardingComplete: true };
    const timezone = 'CET-1CEST,M3.5.0,M10.5.0/3';
    createTestStore([devicesSlice]).dispatch(deviceActions.addDevice({ ...lamp, timezone }));
    const values = { ...readCriterion(moment, triggerFormat), ...change };
    expect(findTimeZone(moment, values, triggerFormat)).toBe(zone);
    vi.unstubAllEnvs();
  },
);

test('a condition cannot contain an air purifier', () => {
  expect(reopen(AUTOMATION_EDIT_CONDITION, 'airpurifier', { status: 'on' })).toBeUndefined();
});

const timeZone = 'Europe/Berlin';

test('a sun trigger keeps its position when it is renamed; a new one has the default position', () => {
  const sun = { latitude: 48.1, longitude: 11.5, timeZone, sunSet: { offset: '-90', dayOfWeek: [7, 6] } };
  const values = readCriterion({ name: 'Dusk', sun }, triggerFormat);
  const [renamed] = buildCriteria({ ...values, name: 'Evening' }, [], timeZone, triggerFormat);
  expect(renamed).toEqual({ name: 'Evening', sun });
  expect(describeTrigger(renamed!, words)).toBe(' 90 min. Before Sunset, Weekend');
  expect(readCriterion(undefined, triggerFormat)).toMatchObject({ latitude: 53, longitude: 10, delay: 5 });
});

const place = { latitude: 48.1, longitude: 11.5, timeZone };
const atSix = { hour: '6', minute: '0', second: '00', timeZone };
test.each<[string, object, string, Partial<CriterionValues>]>([
  [
    'offset',
    { sun: { ...place, sunSet: { dayOfWeek: [1] } } },
    ' 5 min. After Sunset, Mo',
    { shift: 'after' },
  ],
  ['days', { timer: atSix }, '06:00, ', { timerDays: [] }],
  ['service', { device: { entityInfo: [] } }, '', { type: 'device' }],
  ['state', { device: { entityInfo: [], service: { state: null } } }, '', { type: 'device' }],
])(
  'a trigger without its %s, as other clients may save it, can be described and edited',
  (_, part, text, values) => {
    const trigger = { name: '', ...part } as AutomationTrigger;
    expect(describeTrigger(trigger, words)).toBe(text);
    expect(readCriterion(trigger, triggerFormat)).toMatchObject({ delay: 5, ...values });
    expect(generateLampInitialState(AUTOMATION_EDIT_TRIGGER, { trigger }, [], []).power).toBe(true);
  },
);

test('German texts start with a lower-case letter in the middle of a sentence', () => {
  const german = { ...words, t: i18n.getFixedT('de') };
  const sunSet = { offset: '+10', dayOfWeek: [1, 2, 3, 4, 5, 6, 7] };
  const dusk = { name: '', sun: { latitude: 48.1, longitude: 11.5, timeZone, sunSet } };
  expect(describeTrigger(dusk, german)).toBe(' 10 Min. nach Sonnenuntergang, jeden Tag');
  expect(describeCondition(dusk, german)).toBe('Nach Sonnenuntergang, jeden Tag');
});

test('a new condition covers the night, and is complete once it has days', () => {
  const values = { ...readCriterion(undefined, conditionFormat), type: 'timer' as const };
  expect(isComplete(values, true)).toBe(false);
  const chosen = { ...values, timerDays: [6, 7] };
  expect(isComplete(chosen, false)).toBe(true);
  const [condition] = buildCriteria(chosen, [], timeZone, conditionFormat);
  const after = { hour: '21', minute: '0', second: '00' };
  const before = { hour: '6', minute: '0', second: '00' };
  expect(condition).toEqual({ name: '', timer: { dayOfWeek: [6, 7], after, before, timeZone } });
  expect(describeCondition(condition!, words)).toBe('21:00 - 06:00, Weekend');
});
