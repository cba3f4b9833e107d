import { describe, expect, it } from 'vitest';
import type { DeviceServiceState } from '#/devices/schedules/automation';
import type { VacuumCleanerTask } from '#/devices/schedules/scheduleTask';
import { automationWith, taskWith } from '../testing/editedRecords';
import { lampActions } from './lampTaskState';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';
import { generateVacuumInitialState, vacuumActions, vacuumCleanerReducer } from './vacuumTaskState';

// Numbers of the vacuum's protocol.
const SMART_MODE = 3;
const SPIRAL_MODE = 6;
const RETURN_TO_DOCK = 9;
const STRONG_SUCTION = 1;
const NORMAL_SUCTION = 3;

/** Opens an editor, and returns the values of its fields under shorter names. */
function openForm(editor: TaskEditLocation, edited: TaskEditParams) {
  const form = generateVacuumInitialState(editor, edited);
  return {
    start: form.vacuumCleanerStart,
    dock: form.vacuumCleanerDockStatus,
    mode: form.vacuumCleanerMode,
    suctionPower: form.vacuumCleanerSuctionPower,
  };
}

describe('the form of a task', () => {
  it('is set to "start" if the task is new', () => {
    expect(openForm(TaskEditLocation.EDIT_TASK, {})).toEqual({ start: true, dock: false });
  });

  it('has the saved mode and suction power', () => {
    const saved = { start: true, mode: SPIRAL_MODE, suctionPower: STRONG_SUCTION };
    expect(openTask(saved)).toEqual({ ...saved, dock: false });
  });

  it('is set to "dock" if the task sends the vacuum to its dock', () => {
    expect(openTask({ dock: true })).toEqual({ start: false, dock: true });
  });

  function openTask(vacuumCleanerTask: VacuumCleanerTask) {
    return openForm(TaskEditLocation.EDIT_TASK, taskWith({ vacuumCleanerTask }));
  }
});

it('a new task doesn’t make the vacuum beep', () => {
  const form = generateVacuumInitialState(TaskEditLocation.EDIT_TASK, {});
  expect(form.vacuumCleanerBeeping).toBe(false);
});

describe('the form of an automation', () => {
  it('has the mode and suction power of a saved condition', () => {
    const form = openAutomation(TaskEditLocation.AUTOMATION_EDIT_CONDITION, {
      cleaning: 'on',
      working_mode: SPIRAL_MODE,
      suction_power: STRONG_SUCTION,
    });
    expect(form).toEqual({
      start: true,
      dock: false,
      mode: SPIRAL_MODE,
      suctionPower: STRONG_SUCTION,
    });
  });

  it('is set to "dock" if an action has the mode "return to dock"', () => {
    const form = openAutomation(TaskEditLocation.AUTOMATION_EDIT_ACTION, { working_mode: RETURN_TO_DOCK });
    expect(form).toEqual({ start: false, dock: true, mode: RETURN_TO_DOCK });
  });

  it('is set to "dock", but not to "start", if a trigger has the mode "return to dock"', () => {
    const form = openAutomation(TaskEditLocation.AUTOMATION_EDIT_TRIGGER, {
      working_mode: RETURN_TO_DOCK,
      cleaning: 'on', // triggers also contain this for a vacuum that returns to its dock
    });
    expect(form).toEqual({ start: false, dock: true, mode: RETURN_TO_DOCK });
  });

  function openAutomation(editor: TaskEditLocation, saved: DeviceServiceState) {
    return openForm(editor, automationWith(saved));
  }
});

it('a new voice shortcut has a mode and a suction power, but neither "start" nor "dock"', () => {
  expect(openForm(TaskEditLocation.SIRI, {})).toEqual({
    start: false,
    dock: false,
    mode: SMART_MODE,
    suctionPower: NORMAL_SUCTION,
  });
});

describe('a choice in the form', () => {
  const form = { vacuumCleanerStart: true, vacuumCleanerDockStatus: false };

  it('changes one field and keeps the others', () => {
    const changed = vacuumCleanerReducer(form, vacuumActions.setMode(SMART_MODE));
    expect(changed).toEqual({ ...form, vacuumCleanerMode: SMART_MODE });
  });

  it('changes nothing if it is for lamps', () => {
    const brightness = 50;
    const changed = vacuumCleanerReducer(form, lampActions.setBrightness(brightness));
    expect(changed).toBe(form);
  });
});
