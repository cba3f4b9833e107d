import { describe, expect, it } from 'vitest';
import { automationWith, taskWith } from '../testing/editedRecords';
import { generateLampInitialState } from './lampTaskState';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';

// In an editor, users choose what lamps do. When it opens, its fields have the values that were saved.

/** The editors offer one colour and one white. */
const red = { id: 300, color: '#FF0000', label: { en: 'Red', de: 'Rot' } };
const white = { id: 502, kelvin: 4000, label: { en: 'White', de: 'Weiß' } };

const open = (editor: TaskEditLocation, saved: TaskEditParams) =>
  generateLampInitialState(editor, saved, [red], [white]);

/** In automations, the brightness is only used if the user switches it on. Then it starts with 50 %. */
const newTrigger = { power: true, brightness: 50, brightnessActive: false };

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

// A trigger starts an automation as soon as lamps have a certain state, for example "off".
describe('a trigger of an automation', () => {
  const openTrigger = (saved: TaskEditParams) => open(TaskEditLocation.AUTOMATION_EDIT_TRIGGER, saved);

  it('keeps its brightness', () => {
    const saved = automationWith({ status: 'on', brightness: { percentage: 7 } });
    expect(openTrigger(saved)).toEqual({ power: true, brightness: 7, brightnessActive: true });
  });

  it('gets no brightness if it had none', () => {
    expect(openTrigger(automationWith({ status: 'on' }))).toEqual(newTrigger);
  });

  it('keeps its brightness ready while it waits for "off"', () => {
    const saved = automationWith({ status: 'off', brightness: { percentage: 7 } });
    expect(openTrigger(saved)).toEqual({ power: false, brightness: 7, brightnessActive: true });
  });

  it('keeps its colour', () => {
    const saved = automationWith({ status: 'on', color: { red: 255, green: 0, blue: 0 } });
    expect(openTrigger(saved)).toEqual({ ...newTrigger, colorId: red.id });
  });

  it('loses an invalid colour', () => {
    const saved = automationWith({ status: 'on', color: { red: -1, green: 0, blue: 0 } });
    expect(openTrigger(saved)).toEqual(newTrigger);
  });

  it('keeps its white', () => {
    const saved = automationWith({ status: 'on', temperature: 4000 });
    expect(openTrigger(saved)).toEqual({ ...newTrigger, temperatureId: white.id });
  });

  it.each([
    ['an empty state', { service: { deviceType: 'light', state: {} } }],
    ['the state `null`', { service: { deviceType: 'light', state: null } }],
    ['no state', {}],
  ])('is set to "on" if another app has saved %s', (_, device) => {
    expect(openTrigger({ trigger: { device: { entityInfo: [], ...device } } })).toEqual(newTrigger);
  });
});

describe('an action of an automation', () => {
  const openAction = (saved: TaskEditParams) => open(TaskEditLocation.AUTOMATION_EDIT_ACTION, saved);

  /** Only other apps use `option`. Unless it is active, its value is never saved. */
  const withoutOption = { option: expect.anything(), optionActive: false };
  const newAction = { ...newTrigger, fadeIn: 0, fadeOut: 0, ...withoutOption };

  it('keeps the time in which lamps fade out', () => {
    const saved = automationWith({ status: 'off', fade: { out: 300 } });
    expect(openAction(saved)).toEqual({ ...newAction, power: false, fadeOut: 300 });
  });

  it('gets no brightness if it had none', () => {
    expect(openAction(automationWith({ status: 'on' }))).toEqual(newAction);
  });

  it('keeps its `option`', () => {
    const option = { offset: '5', status: 'off' } as const;
    const saved = automationWith({ status: 'on', option });
    expect(openAction(saved)).toEqual({ ...newAction, option, optionActive: true });
  });
});
