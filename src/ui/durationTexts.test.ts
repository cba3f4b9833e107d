import { expect, test } from 'vitest';
import {
  getRightElementDurationTime,
  getRightElementFadeInOut,
  getTransitionDurationTime,
} from './durationTexts';

/*
 * The app shows durations in three ways:
 * - for a fade, all units that aren't zero, each followed by a space ("cs" are hundredths of a second)
 * - for a step, only the largest unit and the next smaller one
 * - for a transition, a clock with hundredths
 */
test.each([
  { ms: undefined, fade: '0 ms', step: '0 ms', transition: '00:00:00:00' },
  { ms: 340, fade: '34 cs ', step: '34 cs ', transition: '00:00:00:34' },
  { ms: 12_340, fade: '12 s 34 cs ', step: '12 s 34 cs ', transition: '00:00:12:34' },
  { ms: 3_601_000, fade: '1 h 1 s ', step: '1 h ', transition: '01:00:01:00' }, // after hours, a step only has minutes
  { ms: 5_400_000, fade: '1 h 30 m ', step: '1 h 30 m ', transition: '01:30:00:00' },
  { ms: 108_000_050, fade: '30 h 5 cs ', step: '30 h ', transition: '30:00:00:05' }, // there are no days
])(
  '$ms ms are shown as $fade for a fade, $step for a step and $transition for a transition',
  ({ ms, ...texts }) => {
    expect({
      fade: getRightElementFadeInOut(ms),
      step: getRightElementDurationTime(ms),
      transition: getTransitionDurationTime(ms),
    }).toEqual(texts);
  },
);
