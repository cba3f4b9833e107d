import { expect, test } from 'vitest';
import {
  getRightElementDurationTime,
  getRightElementFadeInOut,
  getTransitionDurationTime,
} from './durationTexts';

// In the texts, "cs" are hundredths of a second. A long text has all units that aren't zero. A short one has only the largest
// unit and the next smaller one. Each unit is followed by a space.
test.each([
  { ms: undefined, long: '0 ms', short: '0 ms', clock: '00:00:00:00' },
  { ms: 340, long: '34 cs ', short: '34 cs ', clock: '00:00:00:34' },
  { ms: 12_340, long: '12 s 34 cs ', short: '12 s 34 cs ', clock: '00:00:12:34' },
  { ms: 3_601_000, long: '1 h 1 s ', short: '1 h ', clock: '01:00:01:00' }, // minutes are next, not seconds
  { ms: 5_400_000, long: '1 h 30 m ', short: '1 h 30 m ', clock: '01:30:00:00' },
  { ms: 108_000_050, long: '30 h 5 cs ', short: '30 h ', clock: '30:00:00:05' },
])('$ms ms are shown as a long text, a short text and a clock', ({ ms, long, short, clock }) => {
  expect({
    long: getRightElementFadeInOut(ms),
    short: getRightElementDurationTime(ms),
    clock: getTransitionDurationTime(ms),
  }).toEqual({ long, short, clock });
});
