import { describe, expect, it } from 'vitest';
import type { DeviceServiceState } from '#/devices/schedules/automation';
import { i18n } from '#/i18n/i18n';
import { type DescriptionData, describeAction, describeCondition, describeTrigger } from './describeParts';

/*
 * The actions, triggers and conditions of an automation contain states of devices, and share the texts for them.
 * There are texts for the modes of vacuums, but not for those of air purifiers.
 */

const english: DescriptionData = {
  colors: [{ id: 1, color: '#FF0000', label: { en: 'Red', de: 'Rot' } }],
  temperatures: [{ id: 2, kelvin: 2700, label: { en: 'Warm', de: 'Warm' } }],
  effects: [{ id: 7, label: 'Sunset', colors: [], commands: '' }],
  localText: (label) => label.en,
  t: i18n.t,
};

// Numbers of the vacuum's protocol.
const SPIRAL_MODE = 6;
const RETURN_TO_DOCK = 9;
const MAX_SUCTION = 4;

describe('the text of an action', () => {
  it('names the colour of a lamp', () => {
    const red = { red: 255, green: 0, blue: 0 };
    expect(describeActionWith({ status: 'on', color: red })).toBe('Power on, Red');
  });

  it('leaves out the time in which a lamp fades', () => {
    expect(describeActionWith({ status: 'off', fade: { out: 200 } })).toBe('Power off');
  });

  it('names only the power of an air purifier, not its mode', () => {
    const purifierInAutomaticMode = { status: 'on', run_mode: 1 } as const;
    expect(describeActionWith(purifierInAutomaticMode)).toBe('Power on');
  });

  it('names the mode and the suction power of a vacuum', () => {
    const state = { cleaning: 'on', working_mode: SPIRAL_MODE, suction_power: MAX_SUCTION } as const;
    expect(describeActionWith(state)).toBe('Start VC, SPIRAL, Suction power : MAX');
  });

  it('is "Dock" for a vacuum that returns to its dock', () => {
    expect(describeActionWith({ working_mode: RETURN_TO_DOCK })).toBe('Dock');
  });

  function describeActionWith(state: DeviceServiceState) {
    return describeAction({ name: '', ...devicesIn(state) }, english);
  }
});

describe('the text of a trigger', () => {
  it('names the white and the brightness of a lamp', () => {
    const state = { status: 'on', temperature: 2700, brightness: { percentage: 40 } } as const;
    expect(describeTriggerWith(state)).toBe('Power on, Warm, Brightness: 40%');
  });

  it('names only the power of an air purifier, not its fan level', () => {
    const purifierAtLevel3 = { status: 'on', run_mode: 0, p_level: 3 } as const;
    expect(describeTriggerWith(purifierAtLevel3)).toBe('Power on');
  });

  it('is "Dock", without "Start VC", for a vacuum that returns to its dock', () => {
    const savedTrigger = { working_mode: RETURN_TO_DOCK, cleaning: 'on' } as const; // only triggers contain both
    expect(describeTriggerWith(savedTrigger)).toBe('Dock');
  });

  function describeTriggerWith(state: DeviceServiceState) {
    return describeTrigger({ name: '', device: devicesIn(state) }, english);
  }
});

describe('the text of a condition', () => {
  it('names the scene of a lamp', () => {
    expect(describeConditionWith({ status: 'on', sceneId: 7 })).toBe('Power on, Sunset');
  });

  it('says that a vacuum has stopped', () => {
    expect(describeConditionWith({ cleaning: 'off' })).toBe('Stop VC');
  });

  function describeConditionWith(state: DeviceServiceState) {
    return describeCondition({ name: '', device: devicesIn(state) }, english);
  }
});

function devicesIn(state: DeviceServiceState) {
  return { entityInfo: [], service: { deviceType: '', state } };
}
