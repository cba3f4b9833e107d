import { expect, test } from 'vitest';
import {
  getRightElementDurationTime,
  getRightElementFadeInOut,
  getTransitionDurationTime,
} from './durationTexts';

// In the texts, "cs" are hundredths of a second. Units that are zero are left out, and each other unit is followed by a
// space. Some texts only have two units: the largest one and the next smaller one.
test.each([
  { ms: undefined, allUnits: '0 ms', twoUnits: '0 ms', clock: '00:00:00:00' },
  { ms: 340, allUnits: '34 cs ', twoUnits: '34 cs ', clock: '00:00:00:34' },
  { ms: 12_340, allUnits: '12 s 34 cs ', twoUnits: '12 s 34 cs ', clock: '00:00:12:34' },
  { ms: 3_601_000, allUnits: '1 h 1 s ', twoUnits: '1 h ', clock: '01:00:01:00' }, // minutes are next, not seconds
  { ms: 5_400_000, allUnits: '1 h 30 m ', twoUnits: '1 h 30 m ', clock: '01:30:00:00' },
  { ms: 108_000_050, allUnits: '30 h 5 cs ', twoUnits: '30 h ', clock: '30:00:00:05' },
])('$ms ms are shown with all units, with two units and as a clock', ({ ms, allUnits, twoUnits, clock }) => {
  expect({
    allUnits: getRightElementFadeInOut(ms),
    twoUnits: getRightElementDurationTime(ms),
    clock: getTransitionDurationTime(ms),
  }).toEqual({ allUnits, twoUnits, clock });
});
