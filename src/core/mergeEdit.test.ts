import { expect, it } from 'vitest';
import { mergeEdit } from './mergeEdit';

const ref = (localDeviceId: string) => ({ localDeviceId });
const opened = { name: 'Kitchen', devices: [ref('lamp'), ref('shelf')], hour: 6, minute: 30 };
const rules = { entries: ['devices'], together: [['hour', 'minute']] };

it.each([
  ['a name', { name: 'Bar' }, { devices: [ref('shelf')], minute: 45 }, { name: 'Bar' }],
  [
    'the selected devices',
    { devices: [ref('shelf'), ref('fan')] },
    { devices: [ref('lamp'), ref('shelf'), ref('strip')] },
    { devices: [ref('shelf'), ref('strip'), ref('fan')] },
  ],
  ['a time as a whole', { hour: 7 }, { name: 'Bar', minute: 45 }, { hour: 7, minute: 30 }],
])('changes %s and nothing else', (_what, edit, meanwhile, merged) => {
  const stored = { ...opened, ...meanwhile };
  expect(mergeEdit(opened, { ...opened, ...edit }, stored, rules)).toEqual({ ...stored, ...merged });
});
