import { describe, expect, it } from 'vitest';
import type { DeviceServiceState } from '#/devices/schedules/automation';
import type { LampTask } from '#/devices/schedules/scheduleTask';
import { automationWith, taskWith } from '../testing/editedRecords';
import { generateLampInitialState } from './lampTaskState';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';

// When an editor opens, its fields for lamps get their first values from the saved task or automation.

// The editors offer one colour and one white.
const red = { id: 300, color: '#FF0000', label: { en: 'Red', de: 'Rot' } };
const white = { id: 502, kelvin: 4000, label: { en: 'White', de: 'Weiß' } };

function openEditor(editor: TaskEditLocation, edited: TaskEditParams) {
  return generateLampInitialState(editor, edited, [red], [white]);
}

describe('the editor of a task', () => {
  const openTask = (lampTask: LampTask) => openEditor(TaskEditLocation.EDIT_TASK, taskWith({ lampTask }));

  it('starts with "on" and 50 % if the task is new', () => {
    expect(openEditor(TaskEditLocation.EDIT_TASK, {})).toEqual({ power: true, brightness: 50 });
  });

  it('has the saved values', () => {
    const saved = { power: true, brightness: 30, sceneId: 105 };
    expect(openTask(saved)).toEqual(saved);
  });

  it('has 50 % and no scene if the task switches lamps off', () => {
    const noScene = 0;
    const off = { power: false, brightness: 0, sceneId: noScene };
    expect(openTask(off)).toEqual({ power: false, brightness: 50, sceneId: undefined });
  });
});

describe('the editor of a trigger', () => {
  function openTrigger(trigger: DeviceServiceState) {
    return openEditor(TaskEditLocation.AUTOMATION_EDIT_TRIGGER, automationWith(trigger));
  }

  it('switches the field for the brightness on if one is saved', () => {
    const brightness = { percentage: 7 };
    expect(openTrigger({ brightness }).brightnessActive).toBe(true);
    expect(openTrigger({}).brightnessActive).toBe(false);
  });

  it('also has the saved brightness if the trigger is a lamp that is off', () => {
    const shown = openTrigger({ status: 'off', brightness: { percentage: 7 } });
    expect(shown).toEqual({ power: false, brightness: 7, brightnessActive: true });
  });

  it('selects the saved colour', () => {
    const shown = openTrigger({ color: { red: 255, green: 0, blue: 0 } });
    expect(shown).toMatchObject({ colorId: red.id });
  });

  it('selects no colour if the saved one is invalid', () => {
    const shown = openTrigger({ color: { red: -1, green: 0, blue: 0 } });
    expect(shown.colorId).toBeUndefined();
  });

  it('selects the saved white', () => {
    const shown = openTrigger({ temperature: 4000 });
    expect(shown).toMatchObject({ temperatureId: white.id });
  });

  it.each([
    ['neither "on" nor "off"', { entityInfo: [], service: { deviceType: 'light', state: {} } }],
    ['no state', { entityInfo: [], service: { deviceType: 'light', state: null } }],
    ['only a list of lamps', { entityInfo: [] }],
  ])('starts with "on" if another app has saved %s', (_, device) => {
    const shown = openEditor(TaskEditLocation.AUTOMATION_EDIT_TRIGGER, { trigger: { device } });
    expect(shown.power).toBe(true);
  });
});

describe('the editor of an action', () => {
  function openAction(action: DeviceServiceState) {
    return openEditor(TaskEditLocation.AUTOMATION_EDIT_ACTION, automationWith(action));
  }

  it('has the saved times in which lamps fade', () => {
    const shown = openAction({ status: 'off', fade: { out: 300 } });
    expect(shown).toMatchObject({ fadeIn: 0, fadeOut: 300 });
  });

  // The editor doesn't show this option, but saves it again.
  it('keeps an option that another app has saved', () => {
    const option = { offset: '5', status: 'on' };
    const shown = openAction({ status: 'off', option });
    expect(shown).toMatchObject({ option, optionActive: true });
  });

  it('has the brightness and the option switched off if none is saved', () => {
    expect(openAction({})).toMatchObject({ brightnessActive: false, optionActive: false });
  });
});
