import { describe, expect, it } from 'vitest';
import type { DeviceServiceState } from '#/devices/schedules/automation';
import type { LampTask } from '#/devices/schedules/scheduleTask';
import { automationWith, taskWith } from '../testing/editedRecords';
import { generateLampInitialState } from './lampTaskState';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';

/* When an editor opens, its fields for lamps get their first values from the saved task or automation. */

// Two of the app's presets. Automations save the colour or the temperature itself, while the field has the preset's id.
const red = { id: 300, color: '#FF0000', label: { en: 'Red', de: 'Rot' } };
const preciseWhite = { id: 502, kelvin: 4000, label: { en: 'Precise', de: 'Präzise' } };

describe('in a task, the fields for lamps', () => {
  it('start with "on" and 50 % if the task is new', () => {
    expect(open(TaskEditLocation.EDIT_TASK, {})).toEqual({ power: true, brightness: 50 });
  });

  it('have the saved values', () => {
    const saved = { power: true, brightness: 30, sceneId: 105 };
    expect(openTask(saved)).toEqual(saved);
  });

  it('offer a brightness of 50 %, not 0, if the task switches lamps off', () => {
    const off = { power: false, brightness: 0, sceneId: 0 }; // 0 means that there is no scene
    expect(openTask(off)).toEqual({ power: false, brightness: 50 });
  });
});

describe('in a trigger of an automation, the fields for lamps', () => {
  it('show the preset that has the saved colour', () => {
    const saved = { status: 'on', color: { red: 255, green: 0, blue: 0 } } as const;
    expect(openTrigger(saved)).toMatchObject({ colorId: red.id });
  });

  it('have no colour if the saved one is invalid', () => {
    const saved = { color: { red: -1, green: 0, blue: 0 } };
    expect(openTrigger(saved).colorId).toBeUndefined();
  });

  it('show the preset that has the saved white', () => {
    const saved = { temperature: 4000 };
    expect(openTrigger(saved)).toMatchObject({ temperatureId: preciseWhite.id });
  });

  it.each([
    ['a state without "on" or "off"', { entityInfo: [], service: { deviceType: 'light', state: {} } }],
    ['no state', { entityInfo: [], service: { deviceType: 'light', state: null } }],
    ['only a list of lamps', { entityInfo: [] }],
  ])('start with "on" if another app has saved %s', (_, device) => {
    expect(open(TaskEditLocation.AUTOMATION_EDIT_TRIGGER, { trigger: { device } }).power).toBe(true);
  });

  it('have the saved brightness', () => {
    const saved = { status: 'off', brightness: { percentage: 7 } } as const;
    // `brightnessActive` is a switch for the brightness. It is on because there is a saved one.
    expect(openTrigger(saved)).toEqual({ power: false, brightness: 7, brightnessActive: true });
  });
});

describe('in an action of an automation, the fields for lamps', () => {
  it('also have the times of its fades', () => {
    const saved = { status: 'off', fade: { out: 300 } } as const;
    expect(openAction(saved)).toMatchObject({ fadeIn: 0, fadeOut: 300 });
  });

  // The editor doesn't show the `option` of an action, but saves it again if `optionActive` is set.
  it('keep an option that another app has saved', () => {
    const option = { offset: '5', status: 'on' };
    expect(openAction({ status: 'off', option })).toMatchObject({ option, optionActive: true });
  });

  it('have the brightness and the option switched off if none is saved', () => {
    expect(openAction({})).toMatchObject({ brightnessActive: false, optionActive: false });
  });
});

function openTask(lampTask: LampTask) {
  return open(TaskEditLocation.EDIT_TASK, taskWith({ lampTask }));
}

function openTrigger(saved: DeviceServiceState) {
  return open(TaskEditLocation.AUTOMATION_EDIT_TRIGGER, automationWith(saved));
}

function openAction(saved: DeviceServiceState) {
  return open(TaskEditLocation.AUTOMATION_EDIT_ACTION, automationWith(saved));
}

function open(editor: TaskEditLocation, edited: TaskEditParams) {
  return generateLampInitialState(editor, edited, [red], [preciseWhite]);
}
