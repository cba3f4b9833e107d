import { describe, expect, it } from 'vitest';
import type { AutomationDevices } from '#/devices/schedules/automation';
import { lampForm } from '../testing/lampForm';

// In a form, users choose what lamps do. When it opens, it shows what was saved.

describe('the form of a task', () => {
  it('is set to "on" and 50 % if the task is new', () => {
    const form = lampForm.ofNewTask();
    expect(form).toEqual({ power: 'on', brightness: 50 });
  });

  it('has the saved values', () => {
    const form = lampForm.ofTask({ power: true, brightness: 30, sceneId: 105 });
    expect(form).toEqual({ power: 'on', brightness: 30, sceneId: 105 });
  });

  it('has 50 % ready if the task switches lamps off, for users who change "off" to "on"', () => {
    const NO_SCENE = 0;
    const form = lampForm.ofTask({ power: false, brightness: 0, sceneId: NO_SCENE });
    expect(form).toEqual({ power: 'off', brightness: 50 });
  });
});

// A trigger starts an automation as soon as lamps have a certain state, for example "off".
describe('the form of a trigger', () => {
  it('has the saved brightness', () => {
    const form = lampForm.ofTrigger({ status: 'on', brightness: { percentage: 7 } });
    expect(form).toEqual({ power: 'on', brightness: 7 });
  });

  it('has no brightness if none is saved', () => {
    const form = lampForm.ofTrigger({ status: 'on' });
    expect(form).toEqual({ power: 'on' });
  });

  it('keeps the saved brightness ready while "off" is selected', () => {
    const form = lampForm.ofTrigger({ status: 'off', brightness: { percentage: 7 } });
    expect(form).toEqual({ power: 'off', brightness: 7 });
  });

  it('has the saved colour', () => {
    const form = lampForm.ofTrigger({ status: 'on', color: { red: 255, green: 0, blue: 0 } });
    expect(form).toEqual({ power: 'on', color: 'red' });
  });

  it('has no colour if the saved one is invalid', () => {
    const form = lampForm.ofTrigger({ status: 'on', color: { red: -1, green: 0, blue: 0 } });
    expect(form).toEqual({ power: 'on' });
  });

  it('has the saved white', () => {
    const form = lampForm.ofTrigger({ status: 'on', temperature: 4000 });
    expect(form).toEqual({ power: 'on', white: '4000 K' });
  });

  it.each<[string, AutomationDevices]>([
    ['an empty state', { entityInfo: [], service: { deviceType: 'light', state: {} } }],
    ['the state `null`', { entityInfo: [], service: { deviceType: 'light', state: null } }],
    ['no state', { entityInfo: [] }],
  ])('is set to "on" if another app has saved a trigger with %s', (_, devices) => {
    expect(lampForm.ofTriggerWith(devices)).toEqual({ power: 'on' });
  });
});

describe('the form of an action', () => {
  it('has the saved time in which lamps fade out', () => {
    const form = lampForm.ofAction({ status: 'off', fade: { out: 300 } });
    expect(form).toEqual({ power: 'off', fadeIn: 0, fadeOut: 300 });
  });

  it('has no brightness if none is saved', () => {
    const form = lampForm.ofAction({ status: 'on' });
    expect(form).toEqual({ power: 'on', fadeIn: 0, fadeOut: 0 });
  });

  it('keeps the field `option`, which only other apps use', () => {
    const option = { offset: '5', status: 'off' };
    const form = lampForm.ofAction({ status: 'on', option });
    expect(form).toEqual({ power: 'on', fadeIn: 0, fadeOut: 0, option });
  });
});
