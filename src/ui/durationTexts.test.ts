import { expect, test } from 'vitest';
import {
  getRightElementDurationTime,
  getRightElementFadeInOut,
  getTransitionDurationTime,
} from './durationTexts';

// "cs" are hundredths of a second. Each unit is followed by a space.
test.each([
  ['is 0 ms if it is missing', { ms: undefined, allUnits: '0 ms', twoUnits: '0 ms', clock: '00:00:00:00' }],
  [
    'has no units that are zero, except on a clock',
    { ms: 340, allUnits: '34 cs ', twoUnits: '34 cs ', clock: '00:00:00:34' },
  ],
  [
    'can have seconds and hundredths',
    { ms: 12_340, allUnits: '12 s 34 cs ', twoUnits: '12 s 34 cs ', clock: '00:00:12:34' },
  ],
  [
    'can have hours and minutes',
    { ms: 5_400_000, allUnits: '1 h 30 m ', twoUnits: '1 h 30 m ', clock: '01:30:00:00' },
  ],
  [
    'has no seconds after hours if there is only room for two units, the largest one and the next smaller one',
    { ms: 3_601_000, allUnits: '1 h 1 s ', twoUnits: '1 h ', clock: '01:00:01:00' },
  ],
  [
    'can have more than 24 hours',
    { ms: 108_000_050, allUnits: '30 h 5 cs ', twoUnits: '30 h ', clock: '30:00:00:05' },
  ],
])('the text for a duration %s', (_, { ms, ...texts }) => {
  expect({
    allUnits: getRightElementFadeInOut(ms),
    twoUnits: getRightElementDurationTime(ms),
    clock: getTransitionDurationTime(ms),
  }).toEqual(texts);
});
