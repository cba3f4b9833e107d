import { describe, expect, it } from 'vitest';
import { automationWith, taskWith } from '../testing/editedRecords';
import { generateLampInitialState } from './lampTaskState';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';

const {
  EDIT_TASK,
  AUTOMATION_EDIT_ACTION: ACTION,
  AUTOMATION_EDIT_TRIGGER: TRIGGER,
  AUTOMATION_EDIT_CONDITION: CONDITION,
} = TaskEditLocation;

const RED = { id: 300, color: '#FF0000', label: { en: 'Red', de: 'Rot' } };
const PRECISE_WHITE = { id: 502, kelvin: 4000, label: { en: 'Precise', de: 'Präzise' } };

describe('the lamp fields of a task', () => {
  it('are on with half the brightness if the task is new', () => {
    expect(open(EDIT_TASK, {})).toEqual({ power: true, brightness: 50 });
  });

  it('have the saved values', () => {
    const lampTask = { power: true, brightness: 30, sceneId: 105 };

    expect(open(EDIT_TASK, taskWith({ lampTask }))).toEqual(lampTask);
  });

  it('have half the brightness if the task switches lamps off', () => {
    const lampTask = { power: false, brightness: 0, sceneId: 0 };

    expect(open(EDIT_TASK, taskWith({ lampTask }))).toEqual({ power: false, brightness: 50 });
  });
});

describe('the lamp fields of an automation', () => {
  it('select the preset of the saved colour', () => {
    const red = automationWith({ status: 'on', color: { red: 255, green: 0, blue: 0 } });

    expect(open(CONDITION, red)).toMatchObject({ colorId: RED.id });
  });

  it('select no colour if the saved one is invalid', () => {
    const invalid = automationWith({ color: { red: -1, green: 0, blue: 0 } });

    expect(open(ACTION, invalid).colorId).toBeUndefined();
  });

  it('select the preset of the saved white', () => {
    const white = automationWith({ temperature: PRECISE_WHITE.kelvin });

    expect(open(TRIGGER, white)).toMatchObject({ power: true, temperatureId: PRECISE_WHITE.id });
  });

  it.each([
    ['service', { entityInfo: [] }],
    ['state', { entityInfo: [], service: { deviceType: 'light', state: null } }],
  ])('are on if another app has saved no %s', (_, device) => {
    expect(open(TRIGGER, { trigger: { device } }).power).toBe(true);
  });

  it('have fade times and an option only for an action', () => {
    const option = { offset: '5', status: 'on' };
    const saved = automationWith({
      status: 'off',
      brightness: { percentage: 7 },
      fade: { out: 300 },
      option,
    });
    const common = { power: false, brightness: 7, brightnessActive: true };

    expect(open(TRIGGER, saved)).toEqual(common);
    expect(open(ACTION, saved)).toEqual({
      ...common,
      fadeIn: 0,
      fadeOut: 300,
      option,
      optionActive: true,
    });
  });

  it('don’t use the brightness and the option of an action without them', () => {
    expect(open(ACTION, automationWith({}))).toMatchObject({ brightnessActive: false, optionActive: false });
  });
});

function open(editor: TaskEditLocation, edited: TaskEditParams) {
  return generateLampInitialState(editor, edited, [RED], [PRECISE_WHITE]);
}
