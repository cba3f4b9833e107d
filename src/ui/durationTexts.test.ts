import { expect, test } from 'vitest';
import {
  getRightElementDurationTime,
  getRightElementFadeInOut,
  getTransitionDurationTime,
} from './durationTexts';

// "cs" are hundredths of a second. Each unit is followed by a space. For a step of an effect, the text has only the largest
// unit and the next smaller one. For a transition, it looks like a clock, with hundredths.
test.each([
  ['is zero if it is missing', { ms: undefined, fade: '0 ms', step: '0 ms', transition: '00:00:00:00' }],
  [
    'only has hundredths if it is shorter than a second',
    { ms: 340, fade: '34 cs ', step: '34 cs ', transition: '00:00:00:34' },
  ],
  [
    'can have seconds and hundredths',
    { ms: 12_340, fade: '12 s 34 cs ', step: '12 s 34 cs ', transition: '00:00:12:34' },
  ],
  [
    'can have hours and minutes',
    { ms: 5_400_000, fade: '1 h 30 m ', step: '1 h 30 m ', transition: '01:30:00:00' },
  ],
  [
    'loses a second after a full hour, but only for a step',
    { ms: 3_601_000, fade: '1 h 1 s ', step: '1 h ', transition: '01:00:01:00' },
  ],
  [
    'has more than 24 hours instead of days',
    { ms: 108_000_050, fade: '30 h 5 cs ', step: '30 h ', transition: '30:00:00:05' },
  ],
])('the text of a duration %s', (_, { ms, ...texts }) => {
  expect({
    fade: getRightElementFadeInOut(ms),
    step: getRightElementDurationTime(ms),
    transition: getTransitionDurationTime(ms),
  }).toEqual(texts);
});
