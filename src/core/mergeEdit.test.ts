import { describe, expect, it } from 'vitest';
import { mergeEdit } from './mergeEdit';

const lamp = { localDeviceId: 'lamp' };
const shelf = { localDeviceId: 'shelf' };
const strip = { localDeviceId: 'strip' };
const fan = { localDeviceId: 'fan' };

/** The record as it was when the user opened the form. */
const opened = { name: 'Kitchen', devices: [lamp, shelf], hour: 6, minute: 30 };
const rules = { entries: ['devices'], together: [['hour', 'minute']] };

describe('if another phone has changed the record in the meantime', () => {
  it('a new name replaces only the name', () => {
    const stored = { ...opened, devices: [shelf], minute: 45 };
    const merged = mergeEdit(opened, { ...opened, name: 'Bar' }, stored, rules);
    expect(merged).toEqual({ name: 'Bar', devices: [shelf], hour: 6, minute: 45 });
  });

  it('devices that were added or removed on either phone stay so', () => {
    const stored = { ...opened, devices: [lamp, shelf, strip] };
    const merged = mergeEdit(opened, { ...opened, devices: [shelf, fan] }, stored, rules);
    expect(merged).toEqual({ ...opened, devices: [shelf, strip, fan] });
  });

  it('a new hour replaces the whole time', () => {
    const stored = { ...opened, name: 'Bar', minute: 45 };
    const merged = mergeEdit(opened, { ...opened, hour: 7 }, stored, rules);
    expect(merged).toEqual({ ...opened, name: 'Bar', hour: 7, minute: 30 });
  });
});
