import { describe, expect, it } from 'vitest';
import { actionWith, taskWith, triggerWith } from '../testing/editedRecords';
import { generateLampInitialState } from './lampTaskState';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';

// In an editor, users choose what lamps do. When it opens, its fields have the values that were saved.

/** The editors offer one colour and one white. */
const red = { id: 300, color: '#FF0000', label: { en: 'Red', de: 'Rot' } };
const white = { id: 502, kelvin: 4000, label: { en: 'White', de: 'Weiß' } };

const open = (editor: TaskEditLocation, saved: TaskEditParams) =>
  generateLampInitialState(editor, saved, [red], [white]);

describe('a task of a routine or timer', () => {
  const openTask = (saved: TaskEditParams) => open(TaskEditLocation.EDIT_TASK, saved);

  it('is set to "on" and 50 % if it is new', () => {
    expect(openTask({})).toEqual({ power: true, brightness: 50 });
  });

  it('keeps its values', () => {
    const lampTask = { power: true, brightness: 30, sceneId: 105 };
    expect(openTask(taskWith({ lampTask }))).toEqual(lampTask);
  });

  it('has 50 % ready if it switches lamps off, for users who change "off" to "on"', () => {
    const NO_SCENE = 0;
    const saved = taskWith({ lampTask: { power: false, brightness: 0, sceneId: NO_SCENE } });
    expect(openTask(saved)).toEqual({ power: false, brightness: 50 });
  });
});

// A trigger starts an automation as soon as lamps have a certain state, for example "off". If the user hasn't chosen a
// brightness, `brightnessActive` is false, and 50 % is ready for users who switch the brightness on.
describe('a trigger of an automation', () => {
  const openTrigger = (saved: TaskEditParams) => open(TaskEditLocation.AUTOMATION_EDIT_TRIGGER, saved);
  const newTrigger = { power: true, brightness: 50, brightnessActive: false };

  it.each([
    [
      'keeps its brightness',
      {
        saved: { status: 'on', brightness: { percentage: 7 } },
        fields: { ...newTrigger, brightness: 7, brightnessActive: true },
      },
    ],
    ['gets no brightness if it had none', { saved: { status: 'on' }, fields: newTrigger }],
    [
      'keeps its brightness ready while it waits for "off"',
      {
        saved: { status: 'off', brightness: { percentage: 7 } },
        fields: { power: false, brightness: 7, brightnessActive: true },
      },
    ],
    [
      'keeps its colour',
      {
        saved: { status: 'on', color: { red: 255, green: 0, blue: 0 } },
        fields: { ...newTrigger, colorId: red.id },
      },
    ],
    [
      'loses an invalid colour',
      { saved: { status: 'on', color: { red: -1, green: 0, blue: 0 } }, fields: newTrigger },
    ],
    [
      'keeps its white',
      { saved: { status: 'on', temperature: 4000 }, fields: { ...newTrigger, temperatureId: white.id } },
    ],
  ] as const)('%s', (_, { saved, fields }) => {
    expect(openTrigger(triggerWith(saved))).toEqual(fields);
  });

  it.each([
    ['an empty state', { service: { deviceType: 'light', state: {} } }],
    ['the state `null`', { service: { deviceType: 'light', state: null } }],
    ['no state', {}],
  ])('is set to "on" if another app has saved %s', (_, device) => {
    const fields = openTrigger({ trigger: { device: { entityInfo: [], ...device } } });
    expect(fields).toEqual(newTrigger);
  });
});

// Only other apps use `option`. Unless it is active, its value is never saved.
describe('an action of an automation', () => {
  const openAction = (saved: TaskEditParams) => open(TaskEditLocation.AUTOMATION_EDIT_ACTION, saved);
  const switchedOn = { power: true, brightness: 50, brightnessActive: false, fadeIn: 0, fadeOut: 0 };

  it('keeps the time in which lamps fade out, and gets no brightness if it had none', () => {
    expect(openAction(actionWith({ status: 'off', fade: { out: 300 } }))).toEqual({
      ...switchedOn,
      power: false,
      fadeOut: 300,
      option: expect.anything(),
      optionActive: false,
    });
  });

  it('keeps its `option`', () => {
    expect(openAction(actionWith({ status: 'on', option: { offset: '5', status: 'off' } }))).toEqual({
      ...switchedOn,
      option: { offset: '5', status: 'off' },
      optionActive: true,
    });
  });
});
