import { describe, expect, it } from 'vitest';
import { vacuumForm } from '../testing/vacuumForm';
import { lampActions } from './lampTaskState';
import { vacuumActions } from './vacuumTaskState';

// In a form, users choose what a robot vacuum does: start, stop, or return to its dock.

// Numbers of the vacuum's protocol.
const SMART_MODE = 3;
const SPIRAL_MODE = 6;
const RETURN_TO_DOCK = 9;
const STRONG_SUCTION = 1;
const NORMAL_SUCTION = 3;

describe('the form of a new task', () => {
  it('is set to "start", without beeping', () => {
    const form = vacuumForm.ofNewTask();
    expect(form).toEqual({ selected: 'start', beeping: false });
  });

  it('gets the mode that the user chooses', () => {
    const form = vacuumForm.ofNewTaskAfter(vacuumActions.setMode(SPIRAL_MODE));
    expect(form).toEqual({ selected: 'start', mode: SPIRAL_MODE, beeping: false });
  });

  it('stays the same if the user changes the brightness of lamps', () => {
    const form = vacuumForm.ofNewTaskAfter(lampActions.setBrightness(50));
    expect(form).toEqual({ selected: 'start', beeping: false });
  });
});

describe('the form of a saved task', () => {
  it('has the saved values', () => {
    const task = { start: true, mode: SPIRAL_MODE, suctionPower: STRONG_SUCTION, beeping: true };
    expect(vacuumForm.ofTask(task)).toEqual({
      selected: 'start',
      mode: SPIRAL_MODE,
      suctionPower: STRONG_SUCTION,
      beeping: true,
    });
  });

  it('is set to "dock" if the task sends the vacuum to its dock', () => {
    const form = vacuumForm.ofTask({ dock: true });
    expect(form).toEqual({ selected: 'dock', beeping: false });
  });
});

describe('the form of an automation', () => {
  it('has the saved mode and suction power', () => {
    const form = vacuumForm.ofCondition({
      cleaning: 'on',
      working_mode: SPIRAL_MODE,
      suction_power: STRONG_SUCTION,
    });
    expect(form).toEqual({
      selected: 'start',
      mode: SPIRAL_MODE,
      suctionPower: STRONG_SUCTION,
    });
  });

  it('is set to "dock" if an action sends the vacuum to its dock', () => {
    const form = vacuumForm.ofAction({ working_mode: RETURN_TO_DOCK });
    expect(form).toEqual({ selected: 'dock' });
  });

  it('is set to "dock" if a trigger waits until the vacuum returns to its dock', () => {
    // Such triggers also have `cleaning`, which doesn't mean "start" here.
    const form = vacuumForm.ofTrigger({ working_mode: RETURN_TO_DOCK, cleaning: 'on' });
    expect(form).toEqual({ selected: 'dock' });
  });
});

describe('the form of a new voice shortcut', () => {
  it('is set to "stop", with a mode and a suction power for users who change it to "start"', () => {
    const form = vacuumForm.ofNewVoiceShortcut();
    expect(form).toEqual({ selected: 'stop', mode: SMART_MODE, suctionPower: NORMAL_SUCTION });
  });
});
