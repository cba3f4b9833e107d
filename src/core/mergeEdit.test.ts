import { describe, expect, it } from 'vitest';
import { mergeEdit } from './mergeEdit';

const lamp = { localDeviceId: 'lamp' };
const shelf = { localDeviceId: 'shelf' };
const strip = { localDeviceId: 'strip' };
const fan = { localDeviceId: 'fan' };

/** The record as it was when the user opened the form. */
const opened = { name: 'Kitchen', devices: [lamp, shelf], hour: 6, minute: 30 };

const rules = {
  /** Lists whose entries are merged one by one. */
  entries: ['devices'],
  /** Fields that only make sense together, so they are never mixed. */
  together: [['hour', 'minute']],
};

describe('if another phone has changed a record while the user was editing it', () => {
  it('the user’s new name replaces nothing but the name', () => {
    const edited = { ...opened, name: 'Bar' };
    const stored = { ...opened, name: 'Café', devices: [shelf], minute: 45 };
    expect(mergeEdit(opened, edited, stored, rules)).toEqual({
      name: 'Bar',
      devices: [shelf],
      hour: 6,
      minute: 45,
    });
  });

  it('the devices that each of them has added or removed stay so', () => {
    const withFanInsteadOfLamp = { ...opened, devices: [shelf, fan] };
    const withStrip = { ...opened, devices: [lamp, shelf, strip] };
    expect(mergeEdit(opened, withFanInsteadOfLamp, withStrip, rules)).toEqual({
      ...opened,
      devices: [shelf, strip, fan],
    });
  });

  it('the user’s new hour replaces the other phone’s whole time', () => {
    const edited = { ...opened, hour: 7 };
    const stored = { ...opened, name: 'Bar', minute: 45 };
    expect(mergeEdit(opened, edited, stored, rules)).toEqual({
      ...opened,
      name: 'Bar',
      hour: 7,
      minute: 30,
    });
  });
});
