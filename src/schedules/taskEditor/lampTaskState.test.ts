import { describe, expect, it } from 'vitest';
import type { DeviceServiceState } from '#/devices/schedules/automation';
import {
  actionWith,
  conditionWith,
  type EditedRecord,
  newTask,
  taskWith,
  triggerWith,
} from '../testing/editedRecords';
import { generateLampInitialState, type LampTaskState } from './lampTaskState';
import { TaskEditLocation } from './taskEdit';

// In an editor, users choose what lamps do. When it opens, its fields have the values that were saved.

/** The editors offer one colour and one white. */
const red = { id: 300, color: '#FF0000', label: { en: 'Red', de: 'Rot' } };
const white = { id: 502, kelvin: 4000, label: { en: 'White', de: 'Weiß' } };

const open = ({ editor, saved }: EditedRecord) => generateLampInitialState(editor, saved, [red], [white]);

describe('a task of a routine or timer', () => {
  it('is set to "on" and 50 % if it is new', () => {
    expect(open(newTask)).toEqual({ power: true, brightness: 50 });
  });

  it('keeps its values', () => {
    const lampTask = { power: true, brightness: 30, sceneId: 105 };
    expect(open(taskWith({ lampTask }))).toEqual(lampTask);
  });

  it('has 50 % ready if it switches lamps off, for users who change "off" to "on"', () => {
    const NO_SCENE = 0;
    const saved = taskWith({ lampTask: { power: false, brightness: 0, sceneId: NO_SCENE } });
    expect(open(saved)).toEqual({ power: false, brightness: 50 });
  });
});

// A trigger starts an automation as soon as lamps have a certain state, for example "off". If the user hasn't chosen a
// brightness, `brightnessActive` is false, and 50 % is ready for users who switch the brightness on.
describe('a trigger of an automation', () => {
  const newTrigger = { power: true, brightness: 50, brightnessActive: false };

  it.each<[string, { state: DeviceServiceState; fields: Partial<LampTaskState> }]>([
    [
      'brightness',
      { state: { brightness: { percentage: 7 } }, fields: { brightness: 7, brightnessActive: true } },
    ],
    ['colour', { state: { color: { red: 255, green: 0, blue: 0 } }, fields: { colorId: red.id } }],
    ['white', { state: { temperature: 4000 }, fields: { temperatureId: white.id } }],
  ])('keeps its %s', (_, { state, fields }) => {
    expect(open(triggerWith({ status: 'on', ...state }))).toEqual({ ...newTrigger, ...fields });
  });

  it('keeps its brightness ready while it waits for "off"', () => {
    const fields = open(triggerWith({ status: 'off', brightness: { percentage: 7 } }));
    expect(fields).toEqual({ power: false, brightness: 7, brightnessActive: true });
  });

  it('gets no brightness if it had none', () => {
    expect(open(triggerWith({ status: 'on' }))).toEqual(newTrigger);
  });

  it('loses an invalid colour', () => {
    const fields = open(triggerWith({ status: 'on', color: { red: -1, green: 0, blue: 0 } }));
    expect(fields).toEqual(newTrigger);
  });

  it.each([
    ['an empty state', { service: { deviceType: 'light', state: {} } }],
    ['the state `null`', { service: { deviceType: 'light', state: null } }],
    ['no state', {}],
  ])('is set to "on" if another app has saved %s', (_, device) => {
    const saved = { trigger: { device: { entityInfo: [], ...device } } };
    expect(open({ editor: TaskEditLocation.AUTOMATION_EDIT_TRIGGER, saved })).toEqual(newTrigger);
  });
});

it('a condition of an automation keeps its brightness and white', () => {
  const saved = conditionWith({ status: 'on', brightness: { percentage: 7 }, temperature: 4000 });
  expect(open(saved)).toEqual({
    power: true,
    brightness: 7,
    brightnessActive: true,
    temperatureId: white.id,
  });
});

describe('an action of an automation', () => {
  const switchedOn = {
    power: true,
    brightness: 50,
    brightnessActive: false,
    fadeIn: 0,
    fadeOut: 0,
    option: { offset: '60', status: 'off' }, // isn't saved, because it isn't active
    optionActive: false,
  };

  it('keeps the time in which lamps fade out', () => {
    const saved = actionWith({ status: 'off', fade: { out: 300 } });
    expect(open(saved)).toEqual({ ...switchedOn, power: false, fadeOut: 300 });
  });

  // Only other apps use `option`.
  it('keeps its `option`', () => {
    const option = { offset: '5', status: 'off' } as const;
    const saved = actionWith({ status: 'on', option });
    expect(open(saved)).toEqual({ ...switchedOn, option, optionActive: true });
  });

  it('has neither a fade nor a brightness if it only switches lamps on', () => {
    expect(open(actionWith({ status: 'on' }))).toEqual(switchedOn);
  });
});
